/**
 * Gives TypeScript the signature of the search; undefined means no browser was found.
 */
export function findBrowser(name?: 'chromium' | 'firefox'): string | undefined;
