import type { SharedContent, Sharing } from '../platform';

/** A sheet that remembers what it was given, and opens or not as a test says. */
export class TestSharing implements Sharing {
  canOpen = true;
  /** Whether the phone has a sheet at all. */
  exists = true;
  readonly shared: SharedContent[] = [];

  canShare(): boolean {
    return this.exists;
  }

  async share(content: SharedContent): Promise<boolean> {
    const isOpen = this.exists && this.canOpen;
    if (isOpen) {
      this.shared.push(content);
    }
    return isOpen;
  }
}
