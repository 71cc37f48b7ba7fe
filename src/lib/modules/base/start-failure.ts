/** Tells the user why nothing follows, where no screen of the application can do so any more. */
export function showStartFailure(error: unknown): void {
  console.error('The application could not start', error);
  // The page of the host has the words, since it needs them when the application does not arrive.
  (globalThis as { showStartFailure?: () => void }).showStartFailure?.();
}
