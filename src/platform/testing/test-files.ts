/*
 * Holds files in a map, and beside it the set of names marked as temporary. Nothing here removes
 * the marked files by itself; a test reads the set to see what a start would drop. Writing is
 * refused while the store is full, also for temporary files, since they go through the same
 * method.
 */
import type { FileStore } from '../platform';

/** Files in memory. Their addresses read "test-file:" and the name. */
export class TestFiles implements FileStore {
  /** Which the next start would remove. */
  readonly temporary = new Set<string>();
  /** Whether no more files fit in. */
  isFull = false;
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
    if (this.isFull) {
      throw new Error('No room left');
    }
    this.contents.set(name, content);
  }

  async writeTemporary(contents: Record<string, Blob>): Promise<void> {
    for (const [name, content] of Object.entries(contents)) {
      // Written before it is marked, so a file that found no room leaves no mark.
      await this.write(name, content);
      this.temporary.add(name);
    }
  }

  async makeTemporary(name: string): Promise<void> {
    this.temporary.add(name);
  }

  async removeTemporary(name: string): Promise<void> {
    if (this.temporary.has(name)) {
      await this.remove(name);
    }
  }

  async rename(name: string, newName: string): Promise<void> {
    const content = this.contents.get(name);
    if (!content || this.exists(newName)) {
      throw new Error(`The file ${name} can't be named ${newName}`);
    }
    this.contents.set(newName, content);
    // Removing the old name also drops its mark, and the new name gets none: a renamed file is
    // there to stay.
    await this.remove(name);
  }

  async remove(name: string): Promise<void> {
    this.contents.delete(name);
    this.temporary.delete(name);
  }

  async url(name: string): Promise<string | null> {
    return this.exists(name) ? `test-file:${name}` : null;
  }
}
