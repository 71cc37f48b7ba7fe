import type { FileStore } from '../platform';

/** Files in memory. Their addresses read "test-file:" and the name. */
export class TestFiles implements FileStore {
  private readonly contents = new Map<string, Blob>();

  exists(name: string): boolean {
    return this.contents.has(name);
  }

  names(): string[] {
    return [...this.contents.keys()];
  }

  async read(name: string): Promise<Blob | null> {
    return this.contents.get(name) ?? null;
  }

  async write(name: string, content: Blob): Promise<void> {
    this.contents.set(name, content);
  }

  async rename(name: string, newName: string): Promise<void> {
    const content = this.contents.get(name);
    if (!content || this.exists(newName)) {
      throw new Error(`The file ${name} can't be named ${newName}`);
    }
    this.contents.set(newName, content);
    this.contents.delete(name);
  }

  async remove(name: string): Promise<void> {
    this.contents.delete(name);
  }

  async url(name: string): Promise<string | null> {
    return this.exists(name) ? `test-file:${name}` : null;
  }
}
