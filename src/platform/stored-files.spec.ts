/*
 * Checks temporary files, renaming and addresses against the object database. A restart is a
 * second StoredFiles that loads from the same database, so it knows just what was stored and not
 * what the first one held in memory.
 */
import { StoredFiles } from './stored-files';

const picture = new Blob(['picture']);

/** The files as the next start finds them. */
async function restart(): Promise<StoredFiles> {
  const files = new StoredFiles();
  await files.load();
  return files;
}

it('forgets temporary files at the next start, but not those that were renamed', async () => {
  const files = await restart();
  await files.writeTemporary({ 'dropped.png': picture, 'saved.png': picture });
  await files.writeTemporary({ 'removed.png': picture });
  await files.write('document.png', picture);
  await files.rename('saved.png', 'visit.png');
  await files.removeTemporary('removed.png');
  // The rename took away the note of this file, so this call leaves it in place.
  await files.removeTemporary('visit.png');
  expect(files.names().sort()).toEqual(['document.png', 'dropped.png', 'visit.png']);
  expect((await restart()).names()).toEqual(['document.png', 'visit.png']);
});

it('keeps temporary files only while there is room for more', async () => {
  const files = await restart();
  // The spare room is written through this method, so the failure comes before the picture is put.
  vi.spyOn(files, 'write').mockRejectedValue(new Error('full'));
  await expect(files.writeTemporary({ 'large.png': picture })).rejects.toThrow('full');
  expect((await restart()).exists('large.png')).toBe(false);
});

it('shows a file at the same address once it is renamed, until it is removed', async () => {
  const files = await restart();
  vi.spyOn(URL, 'createObjectURL').mockReturnValueOnce('blob:first').mockReturnValue('blob:next');
  const revoke = vi.spyOn(URL, 'revokeObjectURL').mockReturnValue();
  await files.writeTemporary({ 'taken.png': picture });
  await files.url('taken.png');
  await files.rename('taken.png', 'kept.png');
  // A new address made by the rename would read "blob:next".
  expect(await files.url('kept.png')).toBe('blob:first');
  expect(revoke).not.toHaveBeenCalled();
  await files.remove('kept.png');
  // The removal doesn't wait for the address to be revoked.
  await vi.waitFor(() => expect(revoke).toHaveBeenCalledWith('blob:first'));
});
