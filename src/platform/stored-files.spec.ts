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
  await files.removeTemporary('visit.png');
  expect(files.names().sort()).toEqual(['document.png', 'dropped.png', 'visit.png']);
  expect((await restart()).names()).toEqual(['document.png', 'visit.png']);
});

it('keeps temporary files only while there is room for more', async () => {
  const files = await restart();
  vi.spyOn(files, 'write').mockRejectedValue(new Error('full'));
  await expect(files.writeTemporary({ 'large.png': picture })).rejects.toThrow('full');
  expect((await restart()).exists('large.png')).toBe(false);
});
