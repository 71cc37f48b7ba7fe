import { MemorySettings } from './memory-settings';
import { SettingsWriter } from './settings-writer';
import type { SettingsDisk } from './settings-writer';

/** Texts that are answered from memory and, once loaded, written through to the disk. */
export class KeptSettings extends MemorySettings {
  private writer: SettingsWriter | null = null;

  async load(disk: SettingsDisk): Promise<void> {
    for (const [key, text] of await disk.read()) {
      this.texts.set(key, text);
    }
    this.writer = new SettingsWriter();
    this.writer.start(disk);
  }

  /** Also fails while the disk refuses what was set before. All of it is kept and tried again. */
  override set(key: string, value: string): void {
    super.set(key, value);
    this.writer?.change(key, value);
    if (this.writer?.failure) {
      throw this.writer.failure;
    }
  }

  override remove(key: string): void {
    super.remove(key);
    this.writer?.change(key, null);
  }

  /** Answers when all that was set is on the disk. */
  async written(): Promise<void> {
    await this.writer?.written();
  }
}
