import { MemorySettings } from './memory-settings';

const RETRY_MILLISECONDS = 5000;

/** Where kept settings lie; a null removes the text of its key. */
export interface SettingsDisk {
  read(): Promise<Map<string, string>>;
  write(changes: ReadonlyMap<string, string | null>): Promise<void>;
}

/** Texts that are answered from memory and, once loaded, written through to the disk. */
export class KeptSettings extends MemorySettings {
  private disk: SettingsDisk | null = null;
  private changes = new Map<string, string | null>();
  private writing: Promise<void> | null = null;
  private failure: unknown = null;
  private retry?: ReturnType<typeof setTimeout>;

  async load(disk: SettingsDisk): Promise<void> {
    for (const [key, text] of await disk.read()) {
      this.texts.set(key, text);
    }
    this.disk = disk;
  }

  /** Also fails while the disk refuses what was set before. All of it is kept and tried again. */
  override set(key: string, value: string): void {
    super.set(key, value);
    this.change(key, value);
    if (this.failure) {
      throw this.failure;
    }
  }

  override remove(key: string): void {
    super.remove(key);
    this.change(key, null);
  }

  /** Answers when all that was set is on the disk. */
  async written(): Promise<void> {
    while (this.writing) {
      await this.writing;
    }
  }

  private change(key: string, value: string | null): void {
    const { disk } = this;
    if (disk) {
      this.changes.set(key, value);
      this.startWriting(disk);
    }
  }

  /** Takes the changes of this turn together. */
  private startWriting(disk: SettingsDisk): void {
    this.writing ??= Promise.resolve().then(() => this.write(disk));
  }

  /** Changes that arrive during a write go into the next one. */
  private async write(disk: SettingsDisk): Promise<void> {
    const changes = this.changes;
    this.changes = new Map();
    clearTimeout(this.retry);
    try {
      await disk.write(changes);
      this.failure = null;
    } catch (error) {
      console.error('The settings could not be saved', error);
      this.failure = error;
      this.changes = new Map([...changes, ...this.changes]);
      this.retry = setTimeout(() => this.startWriting(disk), RETRY_MILLISECONDS);
    }
    this.writing = this.changes.size > 0 && !this.failure ? this.write(disk) : null;
  }
}
