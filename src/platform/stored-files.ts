import { openDisk } from './disk';
import type { FileStore } from './platform';

const DURABLY = { durability: 'strict' } as const;

/** Files in the object database of the browser. */
export class StoredFiles implements FileStore {
  private readonly known = new Set<string>();
  private readonly urls = new Map<string, Promise<string | null>>();

  async load(): Promise<void> {
    for (const name of await (await openDisk()).getAllKeys('files')) {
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
    const { store, done } = (await openDisk()).transaction('files', 'readwrite', DURABLY);
    await Promise.all([store.put(content, name), done]);
    this.known.add(name);
    this.forgetUrl(name);
  }

  async rename(name: string, newName: string): Promise<void> {
    const { store, done } = (await openDisk()).transaction('files', 'readwrite', DURABLY);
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
    await (await openDisk()).delete('files', name);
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
    url.catch(() => this.urls.delete(name));
    return url;
  }

  private forgetUrl(name: string): void {
    void this.urls.get(name)?.then((url) => url && URL.revokeObjectURL(url));
    this.urls.delete(name);
  }
}
