/*
 * Checks unpackAssets with archives zipped in memory: bare names, contents and media type, and the
 * rejection of other data.
 */
import { strToU8, zipSync } from 'fflate';
import { unpackAssets } from './unpack-assets';

it('takes files out of their folders, whatever paths the archive names', async () => {
  // The bare name of 'empty/' is what follows its last slash, an empty text, so three entries give
  // two files.
  const entries = { 'a/é.png': 'picture', '../../b.svg': '<svg/>', 'empty/': '' };
  const zipped = zipSync(
    Object.fromEntries(Object.entries(entries).map(([path, text]) => [path, strToU8(text)])),
  );
  const files = await unpackAssets(new Blob([zipped as Uint8Array<ArrayBuffer>]));
  expect(
    await Promise.all(files.map(async ({ name, content }) => [name, await content.text()])),
  ).toEqual([
    ['é.png', 'picture'],
    ['b.svg', '<svg/>'],
  ]);
  expect(files[1].content.type).toBe('image/svg+xml');
});

it('fails for what is no archive', async () => {
  await expect(unpackAssets(new Blob(['<html>']))).rejects.toThrow();
});
