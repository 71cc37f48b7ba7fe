/*
 * Checks on a test platform how the phone's file manager finds, shows and renames files. Each test
 * writes the files it needs into the platform's file store, calls the service, and compares the
 * addresses it gives or the names that are left.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { FileManagerService } from './file-manager.service.phone';

describe('FileManagerService on the phone', () => {
  const phone = useTestPlatform();
  let files: FileManagerService;

  beforeEach(() => {
    vi.spyOn(console, 'log').mockReturnValue();
    // The code becomes part of the folder names, hence ASSET_shop and MEDIA_shop in the expected
    // paths.
    vi.spyOn(StaticConfig, 'configCode', 'get').mockReturnValue('shop');
    files = TestBed.inject(FileManagerService);
  });

  afterEach(() => vi.restoreAllMocks());

  it.each([
    { origin: 'asset', filePath: 'ASSET_shop/a.png' },
    { origin: 'media', filePath: 'MEDIA_shop/a.png' },
  ])('finds a file of origin $origin at $filePath', async ({ origin, filePath }) => {
    // No file was written here, so a path comes back without the file having to exist.
    const loaded = await firstValueFrom(files.loadFile({ fileName: 'a.png', origin }));
    expect(loaded).toEqual({ fileName: 'a.png', origin, filePath });
  });

  it('names the path of an asset until it is unpacked, then its address', async () => {
    expect(await firstValueFrom(files.getAssetPath('logo.png'))).toBe('ASSET_shop/logo.png');
    await phone.files.write('ASSET_shop/logo.png', new Blob());
    expect(await firstValueFrom(files.getAssetPath('logo.png'))).toBe(
      'test-file:ASSET_shop/logo.png',
    );
  });

  it('shows a small copy of a large picture', async () => {
    // Puts the size of the content into the address, so that the test can tell how large the shown
    // picture is.
    URL.createObjectURL = (content) => `blob:${(content as Blob).size}`;
    const show = (fileName: string) =>
      firstValueFrom(files.getMediaPath({ fileName, origin: 'media', type: 'thumb' }));
    await phone.files.write('MEDIA_shop/small.png', new Blob(['small']));
    await phone.files.write('MEDIA_shop/large.png', new Blob([new Uint8Array(1_000_000)]));
    expect(await show('small.png')).toBe('test-file:MEDIA_shop/small.png');
    // Two digits mean a copy of 10 to 99 bytes instead of the million written. The small picture
    // keeps the address of its own file.
    expect(await show('large.png')).toMatch(/^blob:\d{2}$/);
  });

  it('gives a capture its final name, in its own folder', async () => {
    await phone.files.write('MEDIA_shop/TMP_1.png', new Blob());
    const capture = FileManagerService.getMobileFileFromPath('MEDIA_shop/TMP_1.png');
    expect(await firstValueFrom(files.saveFile(capture, 'final.png', 'media'))).toEqual({
      fileName: 'final.png',
      origin: 'media',
    });
    // The temporary name is gone: the file was moved, not copied.
    expect(phone.files.names()).toEqual(['MEDIA_shop/final.png']);
    // As after a document that could not be stored.
    await firstValueFrom(files.saveFile(capture, 'again.png', 'media'));
    // The capture still names TMP_1.png, which no longer exists, yet saving it again succeeds and
    // moves final.png to the new name.
    expect(phone.files.names()).toEqual(['MEDIA_shop/again.png']);

    // This one was never written or saved under any name, so saving it has to fail.
    const lost = FileManagerService.getMobileFileFromPath('MEDIA_shop/lost.png');
    await expect(firstValueFrom(files.saveFile(lost, 'found.png', 'media'))).rejects.toThrow();
  });
});
