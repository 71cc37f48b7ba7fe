let hasAsked = false;

/** Once in a start: what was dismissed would come back with every save. */
export function askForLastingStorage(): void {
  if (!hasAsked) {
    hasAsked = true;
    void navigator.storage.persist();
  }
}
