const TEXTS: Record<string, string> = {
  en: 'The application could not start. Check the connection, then open it again.',
  fr: "L'application n'a pas pu démarrer. Vérifiez la connexion, puis ouvrez-la à nouveau.",
};

/** Tells the user why nothing follows, where no screen of the application can do so any more. */
export function showStartFailure(error: unknown): void {
  console.error('The application could not start', error);
  const [language] = navigator.language.split('-');
  const message = document.createElement('p');
  message.className = 'start-message';
  message.setAttribute('role', 'alert');
  message.textContent = TEXTS[language] ?? TEXTS['en'];
  document.querySelector('.start-progress')?.replaceWith(message);
}
