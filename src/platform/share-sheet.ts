import type { SharedContent, Sharing } from './platform';

/** The sheet that the browser of a phone opens. */
export class ShareSheet implements Sharing {
  canShare(content: SharedContent): boolean {
    return 'canShare' in navigator && navigator.canShare(content);
  }

  async share(content: SharedContent): Promise<boolean> {
    if (!this.canShare(content)) {
      return false;
    }
    try {
      await navigator.share(content);
      return true;
    } catch (error) {
      // The user closed the sheet without choosing anybody.
      return (error as Error).name === 'AbortError';
    }
  }
}
