import { showNotice } from './notice';

const PATIENCE_MILLISECONDS = 500;
const TEXTS: Record<string, string> = {
  en: 'This application is already open in another tab. Close that tab to go on here.',
  fr: 'Cette application est déjà ouverte dans un autre onglet. Fermez cet onglet pour continuer ici.',
};

/** Answers a function that gives the lock back, once no other tab holds it; tells the user meanwhile. */
export async function lockForTab(name: string): Promise<() => void> {
  let hideNotice = () => {};
  const patience = setTimeout(() => {
    const [language] = navigator.language.split('-');
    hideNotice = showNotice(TEXTS[language] ?? TEXTS['en']);
  }, PATIENCE_MILLISECONDS);
  try {
    return (await hold(name, {})) ?? (() => {});
  } finally {
    clearTimeout(patience);
    hideNotice();
  }
}

/** Answers the same function, or null while another tab holds the lock. */
export function tryLockForTab(name: string): Promise<(() => void) | null> {
  return hold(name, { ifAvailable: true });
}

function hold(name: string, options: LockOptions): Promise<(() => void) | null> {
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(name, options, (lock) => {
        if (!lock) {
          resolve(null);
          return undefined;
        }
        return new Promise<void>((release) => resolve(release));
      })
      .catch(reject);
  });
}
