import { openDisk } from './disk';

const NAME = 'spareRoom';
/** A browser gives databases their room by the megabyte. */
const BYTES = 4_000_000;
const RETRY_MILLISECONDS = 5000;

/**
 * Room on the disk for what the application has taken when the disk turns out to be full: it answers
 * before it has written.
 */
export class SpareRoom {
  /** Why nothing more should be taken, or null. */
  shortage: unknown = null;

  /** Takes the room, now or as soon as there is some. */
  async fill(): Promise<void> {
    try {
      const disk = await openDisk();
      if (!(await disk.getKey('device', NAME))) {
        await disk.put('device', new Blob([new ArrayBuffer(BYTES)]), NAME);
      }
      this.shortage = null;
    } catch (error) {
      this.shortage = error;
      setTimeout(() => void this.fill(), RETRY_MILLISECONDS);
    }
  }

  /** Answers whether another try may succeed. */
  async giveUp(reason: unknown): Promise<boolean> {
    const disk = await openDisk();
    if (!(await disk.getKey('device', NAME))) {
      return false;
    }
    this.shortage = reason;
    await disk.delete('device', NAME);
    setTimeout(() => void this.fill(), RETRY_MILLISECONDS);
    return true;
  }
}
