const RETRY_MILLISECONDS = 5000;

/** Where settings lie; a null removes the text of its key. */
export interface SettingsDisk {
  /** Why there is only room for what was taken already, or null. */
  readonly shortage: unknown;
  read(): Promise<Map<string, string>>;
  write(changes: ReadonlyMap<string, string | null>): Promise<void>;
}

/** Brings settings to the disk behind the application, which never waits for it. */
export class SettingsWriter {
  private disk: SettingsDisk | null = null;
  private changes = new Map<string, string | null>();
  private writing: Promise<void> | null = null;
  private refusal: unknown = null;
  private retry?: ReturnType<typeof setTimeout>;

  /** Why the disk takes nothing more, or null. */
  get failure(): unknown {
    return this.refusal ?? this.disk?.shortage ?? null;
  }

  /** Begins to write, with what has changed before. */
  start(disk: SettingsDisk): void {
    this.disk = disk;
    if (this.changes.size > 0) {
      this.startWriting(disk);
    }
  }

  change(key: string, value: string | null): void {
    this.changes.set(key, value);
    if (this.disk) {
      this.startWriting(this.disk);
    }
  }

  /** Answers when all changes are on the disk. */
  async written(): Promise<void> {
    while (this.writing) {
      await this.writing;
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
      this.refusal = null;
    } catch (error) {
      console.error('The settings could not be saved', error);
      this.refusal = error;
      this.changes = new Map([...changes, ...this.changes]);
      this.retry = setTimeout(() => this.startWriting(disk), RETRY_MILLISECONDS);
    }
    this.writing = this.changes.size > 0 && !this.refusal ? this.write(disk) : null;
  }
}
