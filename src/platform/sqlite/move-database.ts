import { folderName } from './database-place';

/** The types of browsers leave it out. */
interface MovableFile extends FileSystemHandle {
  move(folder: FileSystemDirectoryHandle): Promise<void>;
}

/** Gives the files of a database, which nobody uses, another name. */
export async function moveDatabase(
  root: FileSystemDirectoryHandle,
  name: string,
  newName: string,
): Promise<void> {
  const folder = await root.getDirectoryHandle(folderName(name));
  await moveFiles(folder, await root.getDirectoryHandle(folderName(newName), { create: true }));
  // Only empty folders are left.
  await root.removeEntry(folderName(name), { recursive: true });
}

/** Browsers can move files, but no folders. */
async function moveFiles(
  from: FileSystemDirectoryHandle,
  to: FileSystemDirectoryHandle,
): Promise<void> {
  const entries: FileSystemHandle[] = [];
  for await (const entry of from.values()) {
    entries.push(entry);
  }
  for (const entry of entries) {
    if (entry instanceof FileSystemDirectoryHandle) {
      await moveFiles(entry, await to.getDirectoryHandle(entry.name, { create: true }));
    } else {
      await (entry as MovableFile).move(to);
    }
  }
}
