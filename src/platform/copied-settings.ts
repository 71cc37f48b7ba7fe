import type { Settings } from './platform';
import { SettingsWriter } from './settings-writer';
import type { SettingsDisk } from './settings-writer';

/** Counts the changes, in local storage and on the disk. */
const COUNT = 'settingsCount';
/** Always as long, so that a full storage takes the next one too. */
const COUNT_LENGTH = 12;
/** What the keys of copies begin with on the disk, and those of texts that lie only there. */
const COPY = 'copy ';
const LARGE = 'large ';

export interface SettingsCopyDisk extends SettingsDisk {
  /** Answers all texts, or those whose keys begin so. */
  read(beginning?: string): Promise<Map<string, string>>;
}

/**
 * The local storage of the browser, which loses up to a minute when the browser is killed. So the disk
 * has a copy, and what local storage has no room for lies there alone.
 */
export class CopiedSettings implements Settings {
  private readonly writer = new SettingsWriter();
  private readonly large = new Map<string, string>();
  private otherTabs?: BroadcastChannel;

  /** Takes the keys of what has changed since the start, until the disk is read. */
  constructor(private early: Set<string> | null) {
    for (const key of early ?? []) {
      this.writer.change(COPY + key, localStorage.getItem(key));
      this.writer.change(LARGE + key, null);
    }
  }

  /** Takes the copy when it is newer, and completes it when it is not. */
  async load(disk: SettingsCopyDisk): Promise<void> {
    this.listenToOtherTabs();
    for (const [name, text] of await disk.read(LARGE)) {
      const key = name.slice(LARGE.length);
      if (!this.early?.has(key)) {
        this.large.set(key, text);
      }
    }
    const copied = Number((await disk.read(COUNT)).get(COUNT) ?? NaN);
    if (copied !== readCount()) {
      const copies = await disk.read(COPY);
      // Another tab may have taken it meanwhile.
      if (copied > readCount()) {
        this.takeCopies(copies);
        writeCount(copied);
      } else {
        this.completeCopies(copies);
      }
    }
    const hasChanged = this.early && this.early.size > 0;
    this.early = null;
    if (hasChanged || !(copied >= readCount())) {
      this.count();
    }
    this.writer.start(disk);
  }

  get(key: string): string | null {
    return localStorage.getItem(key) ?? this.large.get(key) ?? null;
  }

  /** Fails when neither local storage nor the disk has room. */
  set(key: string, value: string): void {
    this.keep(key, value);
    this.count();
    if (this.large.has(key) && this.writer.failure) {
      throw this.writer.failure;
    }
  }

  remove(key: string): void {
    localStorage.removeItem(key);
    this.early?.add(key);
    this.writer.change(COPY + key, null);
    this.setLarge(key, null);
    this.count();
  }

  keys(): string[] {
    const keys = Object.keys(localStorage).filter((key) => key !== COUNT);
    return [...new Set([...keys, ...this.large.keys()])];
  }

  /** Answers when all that was set is on the disk, too. */
  written(): Promise<void> {
    return this.writer.written();
  }

  private keep(key: string, value: string): void {
    this.early?.add(key);
    try {
      localStorage.setItem(key, value);
      this.writer.change(COPY + key, value);
      this.setLarge(key, null);
    } catch {
      localStorage.removeItem(key);
      this.writer.change(COPY + key, null);
      this.setLarge(key, value);
    }
  }

  private setLarge(key: string, value: string | null): void {
    if (value !== null) {
      this.large.set(key, value);
    } else if (!this.large.delete(key)) {
      return;
    }
    this.writer.change(LARGE + key, value);
    this.otherTabs?.postMessage([key, value]);
  }

  /** Local storage is the same in all tabs, and so is what it has no room for. */
  private listenToOtherTabs(): void {
    this.otherTabs = new BroadcastChannel('large settings');
    this.otherTabs.onmessage = ({ data }: MessageEvent<[string, string | null]>) => {
      const [key, value] = data;
      if (value === null) {
        this.large.delete(key);
      } else {
        this.large.set(key, value);
      }
    };
  }

  private takeCopies(copies: ReadonlyMap<string, string>): void {
    for (const key of Object.keys(localStorage)) {
      if (!copies.has(COPY + key) && !this.early?.has(key)) {
        localStorage.removeItem(key);
      }
    }
    for (const [name, text] of copies) {
      const key = name.slice(COPY.length);
      if (this.early?.has(key)) {
        continue;
      }
      try {
        localStorage.setItem(key, text);
      } catch {
        this.keep(key, text);
      }
    }
  }

  private completeCopies(copies: ReadonlyMap<string, string>): void {
    for (const name of copies.keys()) {
      if (localStorage.getItem(name.slice(COPY.length)) === null) {
        this.writer.change(name, null);
      }
    }
    for (const key of this.keys()) {
      const text = localStorage.getItem(key);
      if (text !== null && copies.get(COPY + key) !== text) {
        this.writer.change(COPY + key, text);
      }
    }
  }

  private count(): void {
    if (!this.early) {
      writeCount(readCount() + 1);
      this.writer.change(COUNT, String(readCount()));
    }
  }
}

function readCount(): number {
  return Number(localStorage.getItem(COUNT) ?? 0);
}

function writeCount(count: number): void {
  try {
    localStorage.setItem(COUNT, String(count).padStart(COUNT_LENGTH, '0'));
  } catch {
    // Without a count of its own, local storage counts as older than the copy, which is complete.
  }
}
