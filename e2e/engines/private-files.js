// Stands before the scripts of a page in WebKitGTK, which has no files for databases: these lie in memory while
// they are open, and in the object database after each flush.
{
  const done = (request) =>
    new Promise((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const opening = indexedDB.open('private-files');
  opening.onupgradeneeded = () => opening.result.createObjectStore('files');
  const disk = done(opening);
  // Each use takes a new transaction, because one ends by itself when no request is left in it.
  const getStore = async () => (await disk).transaction('files', 'readwrite').objectStore('files');

  class OpenFile {
    constructor(path, bytes) {
      Object.assign(this, { path, bytes, size: bytes.length });
    }
    getSize() {
      return this.size;
    }
    /**
     * Bytes behind the new end are cleared, so that a file that grows again has zeros there. The
     * empty write then lengthens a shorter file: from size 4, truncate(10) gives 10, while from
     * 10, truncate(4) leaves 4.
     */
    truncate(size) {
      this.bytes.fill(0, size);
      this.size = Math.min(this.size, size);
      this.write(new Uint8Array(), { at: size });
    }
    read(target, { at = 0 } = {}) {
      // The end is that of the file, not of the buffer, which may be longer. With size 10, reading
      // 8 bytes at 6 copies and returns 4.
      const part = this.bytes.subarray(at, Math.min(this.size, at + target.byteLength));
      new Uint8Array(target.buffer, target.byteOffset, target.byteLength).set(part);
      return part.length;
    }
    write(source, { at = 0 } = {}) {
      this.size = Math.max(this.size, at + source.byteLength);
      if (this.size > this.bytes.length) {
        // Twice the need is reserved, so that many small writes do not copy the content each time:
        // a size of 100 gets 200 bytes.
        const larger = new Uint8Array(2 * this.size);
        larger.set(this.bytes);
        this.bytes = larger;
      }
      this.bytes.set(new Uint8Array(source.buffer, source.byteOffset, source.byteLength), at);
      return source.byteLength;
    }
    flush() {
      // The copy is taken at once, so later writes do not slip into it, but the call returns
      // before the database has it.
      const content = this.bytes.slice(0, this.size);
      void getStore().then((store) => store.put(content, this.path));
    }
    close() {
      this.flush();
    }
  }

  class Folder {
    kind = 'directory';
    constructor(path = '') {
      this.path = path;
    }
    async getDirectoryHandle(name) {
      // A folder is only a prefix of paths and is not stored: "a", then "b", gives "a/b/".
      return new Folder(`${this.path}${name}/`);
    }
    async getFileHandle(name) {
      const path = this.path + name;
      const createSyncAccessHandle = async () =>
        new OpenFile(path, (await done((await getStore()).get(path))) ?? new Uint8Array());
      return { kind: 'file', name, createSyncAccessHandle };
    }
    async *keys() {
      const paths = await done((await getStore()).getAllKeys());
      const inside = paths.filter((path) => path.startsWith(this.path));
      // Only the first part behind the prefix counts, and once: "a/b" and "a/c" give a single "a"
      // in the root.
      yield* new Set(inside.map((path) => path.slice(this.path.length).split('/')[0]));
    }
    async *[Symbol.asyncIterator]() {
      for await (const name of this.keys()) {
        yield [name, await this.getFileHandle(name)];
      }
    }
    async removeEntry(name) {
      const path = this.path + name;
      await done((await getStore()).delete(path));
      // What lies below the name goes too, in case it is a folder.
      await done((await getStore()).delete(IDBKeyRange.bound(`${path}/`, `${path}/\uffff`)));
    }
  }

  // Only makes the method exist where the browser lacks it; the handles made above bring their
  // own.
  FileSystemFileHandle.prototype.createSyncAccessHandle ??= () => undefined;
  StorageManager.prototype.getDirectory = async () => new Folder();
}
