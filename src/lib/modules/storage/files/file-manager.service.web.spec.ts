/*
 * Runs the browser's file manager against the object database of the tests and reads the results
 * back as text. Object URLs are replaced by keys of a map, so that an address from the service
 * leads back to the blob behind it. Nothing here empties the database between tests, so they save
 * under names of their own.
 */
import { Blob as NodeBlob } from 'node:buffer';
import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { forceCloseDatabase } from 'fake-indexeddb';
import { firstValueFrom } from 'rxjs';
import { FileManagerService } from './file-manager.service.web';
import type { InputMedia, MediaAddress, MediaValue } from './media-value';
import { MediaService } from './media.service.web';

describe('FileManagerService in the browser', () => {
  let files: FileManagerService;
  const contents = new Map<string, Blob>();

  beforeAll(() => {
    // Only this one can be kept by the object database of the tests.
    vi.stubGlobal('Blob', NodeBlob);
    // The number is the size before the blob is added: blob:0, then blob:1. Even the same blob
    // gets a new address with each call, so equal addresses prove that one was reused.
    URL.createObjectURL = (blob) => {
      const url = `blob:${contents.size}`;
      contents.set(url, blob as Blob);
      return url;
    };
    // Blobs stay in the map after their address is given back, so a test can still read them.
    URL.revokeObjectURL = () => {};
  });

  afterAll(() => vi.unstubAllGlobals());

  beforeEach(() => {
    for (const method of ['log', 'warn', 'error'] as const) {
      vi.spyOn(console, method).mockReturnValue();
    }
    files = TestBed.inject(FileManagerService);
  });

  afterEach(() => vi.restoreAllMocks());

  function save(name: string, text: string) {
    return firstValueFrom(files.saveFile(new Blob([text]), name, 'media', 'picture'));
  }

  function textOf(address?: MediaAddress): Promise<string> | undefined {
    // Sanitizing for the URL context unwraps the address object into its plain text, which is the
    // key of the map.
    const url = TestBed.inject(DomSanitizer).sanitize(SecurityContext.URL, address ?? null) ?? '';
    return contents.get(url)?.text();
  }

  async function textOfFile(fileName: string) {
    const loaded = await firstValueFrom(files.loadFile({ fileName, origin: 'media' }));
    return loaded?.fileBlob?.text();
  }

  it('refuses a second file of the same name and keeps the first', async () => {
    await save('twice', 'first');
    // The unique index on the name refuses the second record, and saveFile passes that error on.
    await expect(save('twice', 'second')).rejects.toThrow();
    expect(await textOfFile('twice')).toBe('first');
  });

  it('deletes a file, and finds nothing to delete afterwards', async () => {
    await save('gone', 'text');
    // The second round finds no key for the name and must still emit null.
    for (let time = 0; time < 2; time++) {
      expect(
        await firstValueFrom(files.deleteFile({ fileName: 'gone', origin: 'media' })),
      ).toBeNull();
    }
    expect(await textOfFile('gone')).toBeUndefined();
  });

  it('reads what the media service wrote, and the other way round', async () => {
    const media = TestBed.inject(MediaService);
    await firstValueFrom(media.saveMedia(new Blob(['from media']), 'a', 'picture'));
    await save('b', 'from files');
    expect(await textOfFile('a')).toBe('from media');
    // With an empty fileName the assetName counts, so this reference leads to the file named a.
    const named = { fileName: '', assetName: 'a', origin: 'media' };
    expect(await textOf(await firstValueFrom(files.getMediaPath(named)))).toBe('from media');
    const loaded = await firstValueFrom(media.loadMedia({ fileName: 'b' }));
    expect(await (loaded as Blob).text()).toBe('from files');
  });

  it('shows the parts that exist of each entry, in the order of the value', async () => {
    await save('kept', 'kept picture');
    const capture: InputMedia = {
      object: 'InputMedia',
      thumb: { type: 'thumb', fileWeb: new Blob(['captured']) },
    };
    const value: MediaValue = [
      capture,
      {
        picture: { fileName: 'kept', origin: 'media' },
        thumb: { fileName: 'lost', origin: 'media' },
      },
      {},
    ];
    const shown = await firstValueFrom(files.getPathsFromMediaField(value));
    // The lost thumb is left out, while the empty entry stays as an empty object, so positions
    // still match those of the value.
    expect(shown.map(Object.keys)).toEqual([['thumb'], ['picture'], []]);
    expect(await textOf(shown[0].thumb)).toBe('captured');
    expect(await textOf(shown[1].picture)).toBe('kept picture');
  });

  it('shows the same file or capture at the same address until the file is replaced', async () => {
    await save('again', 'first');
    const capture: InputMedia = {
      object: 'InputMedia',
      picture: { type: 'picture', fileWeb: new Blob(['captured']) },
    };
    const value: MediaValue = [{ picture: { fileName: 'again', origin: 'media' } }, capture];
    const show = () => firstValueFrom(files.getPathsFromMediaField(value));
    const shown = await show();
    // Addresses are objects here and toBe compares identity, so the checks below pass only when
    // the very same object comes back.
    expect(shown[0].picture).not.toBe(shown[1].picture);
    expect((await show()).map(({ picture }, index) => picture === shown[index].picture)).toEqual([
      true,
      true,
    ]);

    // Saving alone doesn't forget an address; deleting does. Without that, the name would go on
    // showing the first content.
    await firstValueFrom(files.deleteFile({ fileName: 'again', origin: 'media' }));
    await save('again', 'second');
    expect(await textOf((await show())[0].picture)).toBe('second');
  });

  it('opens the files again after the browser closed them', async () => {
    // The service opens the database while it is constructed, so the spy must be in place before a
    // new instance is made. Its first result is the open request, whose result is the connection
    // to close.
    const opening = vi.spyOn(indexedDB, 'open');
    TestBed.resetTestingModule();
    files = TestBed.inject(FileManagerService);
    await save('before', 'text');
    forceCloseDatabase(opening.mock.results[0].value.result);
    await save('after', 'text');
    expect(await textOfFile('before')).toBe('text');
  });

  it.each(['', '[]', null, []])('shows nothing of the empty value %j', async (value) => {
    expect(await firstValueFrom(files.getPathsFromMediaField(value))).toEqual([]);
  });

  it('shows no file for nothing, and refuses a reference without a name', async () => {
    expect(await firstValueFrom(files.getMediaPath(null))).toBe('');
    // The error has to come through the stream: a throw from getMediaPath itself would end the
    // test before rejects could see it.
    const nameless = { fileName: '', origin: 'media' };
    await expect(firstValueFrom(files.getMediaPath(nameless))).rejects.toThrow(
      'given localMedia as no fileName',
    );
  });
});
