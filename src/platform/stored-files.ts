import type { Disk } from './disk';
import type { FileStore } from './platform';

/** Files in the object database of the browser. */
export class StoredFiles implements FileStore {
  private disk: Disk | null = null;
  private readonly known = new Set<string>();
  private readonly urls = new Map<string, Promise<string | null>>();

  async load(disk: Disk): Promise<void> {
    this.disk = disk;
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
    return (await this.loaded().get('files', name)) ?? null;
  }

  async write(name: string, content: Blob): Promise<void> {
    const transaction = this.loaded().transaction('files', 'readwrite', { durability: 'strict' });
    await Promise.all([transaction.store.put(content, name), transaction.done]);
    this.known.add(name);
    this.forgetUrl(name);
  }

  async rename(name: string, newName: string): Promise<void> {
    const { store, done } = this.loaded().transaction('files', 'readwrite', {
      durability: 'strict',
    });
    const content = await store.get(name);
    if (!content) {
      throw new Error(`There is no file ${name}`);
    }
    await Promise.all([store.add(content, newName), store.delete(name), done]);
    this.known.delete(name);
    this.known.add(newName);
    this.forgetUrl(name);
    this.forgetUrl(newName);
  }

  async remove(name: string): Promise<void> {
    await this.loaded().delete('files', name);
    this.known.delete(name);
    this.forgetUrl(name);
  }

  url(name: string): Promise<string | null> {
    const known = this.urls.get(name);
    if (known) {
      return known;
    }
    const url = this.read(name).then((content) => content && URL.createObjectURL(content));
    this.urls.set(name, url);
    return url;
  }

  private loaded(): Disk {
    if (!this.disk) {
      throw new Error('The files are read at the start of the platform');
    }
    return this.disk;
  }

  private forgetUrl(name: string): void {
    void this.urls.get(name)?.then((url) => url && URL.revokeObjectURL(url));
    this.urls.delete(name);
  }
}
