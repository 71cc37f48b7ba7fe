/*
 * Keeps files in the "files" store, and in the "device" store a note for each that the next start
 * removes. Loading comes first: it fills the set of known names, from which questions about names
 * are answered without the disk. That set and the addresses change only after a transaction has
 * ended, so a failed change leaves a name as it was.
 */
import { openDisk } from './disk';
import { inOneGo } from './in-one-go';
import type { FileStore } from './platform';

const DURABLY = { durability: 'strict' } as const;
/** Stands before the name of a file in the notes of those that the next start removes. */
const TEMPORARY = 'temporary ';
/** Holds room while temporary files are written, which is free when they are there. */
const SPARE = 'spare room';
/** A browser gives databases their room by the megabyte. */
const SPARE_BYTES = 4_000_000;

/** The transaction tells why it failed, and each request in it only that it did. */
const ignore = () => {};

/** Files in the object database of the browser. */
export class StoredFiles implements FileStore {
  private readonly known = new Set<string>();
  private readonly urls = new Map<string, Promise<string | null>>();
  private readonly writeAll = inOneGo(async (files: [string, Blob][]) => {
    const { store, done } = (await openDisk()).transaction('files', 'readwrite', DURABLY);
    files.forEach(([name, content]) => void store.put(content, name).catch(ignore));
    await done;
    return files;
  });

  async load(): Promise<void> {
    const disk = await openDisk();
    const notes = await disk.getAllKeys(
      'device',
      IDBKeyRange.bound(TEMPORARY, `${TEMPORARY}\uffff`),
    );
    // Without the 10 characters of the prefix, "temporary a.png" gives "a.png". The removals end
    // before the names are read below, or files that are going would count as known.
    await Promise.all(notes.map((note) => this.remove(note.slice(TEMPORARY.length))));
    for (const name of await disk.getAllKeys('files')) {
      this.known.add(name);
    }
  }

  exists(name: string): boolean {
    return this.known.has(name);
  }

  names(): string[] {
    return [...this.known];
  }

  async read(name: string): Promise<Blob | null> {
    return (await (await openDisk()).get('files', name)) ?? null;
  }

  async write(name: string, content: Blob): Promise<void> {
    await this.writeAll([name, content]);
    this.known.add(name);
    this.forgetUrl(name);
  }

  async writeTemporary(contents: Record<string, Blob>): Promise<void> {
    const disk = await openDisk();
    const files = Object.entries(contents);
    // Files of 1,000,000 and 3,000,000 bytes make a spare of 3,000,000 + 4,000,000 = 7,000,000
    // bytes.
    const largest = Math.max(...files.map(([, { size }]) => size));
    try {
      // Noted before it is written, so that the next start removes it if this one is interrupted.
      await this.makeTemporary(SPARE);
      await this.write(SPARE, new Blob([new ArrayBuffer(largest + SPARE_BYTES)]));
      // Files and notes are stored together: a file without its note would outlast the next start.
      const transaction = disk.transaction(['files', 'device'], 'readwrite', DURABLY);
      for (const [name, content] of files) {
        void transaction.objectStore('files').put(content, name).catch(ignore);
        void transaction
          .objectStore('device')
          .put('', TEMPORARY + name)
          .catch(ignore);
      }
      await transaction.done;
    } finally {
      await this.remove(SPARE);
    }
    for (const [name] of files) {
      this.known.add(name);
      this.forgetUrl(name);
    }
  }

  async makeTemporary(name: string): Promise<void> {
    await (await openDisk()).put('device', '', TEMPORARY + name);
  }

  async removeTemporary(name: string): Promise<void> {
    if (await (await openDisk()).getKey('device', TEMPORARY + name)) {
      await this.remove(name);
    }
  }

  async rename(name: string, newName: string): Promise<void> {
    const transaction = (await openDisk()).transaction(['files', 'device'], 'readwrite', DURABLY);
    const files = transaction.objectStore('files');
    const content = await files.get(name);
    if (!content) {
      throw new Error(`There is no file ${name}`);
    }
    // Adding fails when the new name is taken, which undoes the whole transaction: both files and
    // the note stay. Without its note, a renamed file is no longer temporary.
    await Promise.all([
      files.add(content, newName),
      files.delete(name),
      transaction.objectStore('device').delete(TEMPORARY + name),
      transaction.done,
    ]);
    this.known.delete(name);
    this.known.add(newName);
    // Who shows the file goes on showing it: a form that saves by itself stays on the screen.
    const url = await this.urls.get(name)?.catch(ignore);
    this.urls.delete(name);
    // Drops what was remembered for the new name, such as a null from before it had a file.
    this.urls.delete(newName);
    if (url) {
      this.urls.set(newName, Promise.resolve(url));
    }
  }

  async remove(name: string): Promise<void> {
    const transaction = (await openDisk()).transaction(['files', 'device'], 'readwrite');
    await Promise.all([
      transaction.objectStore('files').delete(name),
      transaction.objectStore('device').delete(TEMPORARY + name),
      transaction.done,
    ]);
    this.known.delete(name);
    this.forgetUrl(name);
  }

  url(name: string): Promise<string | null> {
    const known = this.urls.get(name);
    if (known) {
      return known;
    }
    const url = this.read(name).then((content) => content && URL.createObjectURL(content));
    // The promise itself is kept, so calls that overlap share one read and one address. A failed
    // read is dropped, and the next call tries again.
    this.urls.set(name, url);
    url.catch(() => this.urls.delete(name));
    return url;
  }

  private forgetUrl(name: string): void {
    // An address that is still being made is revoked once it is there. The entry goes at once, so
    // the next call reads the new content.
    void this.urls.get(name)?.then((url) => url && URL.revokeObjectURL(url));
    this.urls.delete(name);
  }
}
