/*
 * Shows pictures on a test page and reads the src that the image ends up with. A fake file manager
 * answers with addresses that tell which of its methods was asked, as in 'asset/roof.png' or
 * 'media/a.png'. The tests share these fakes, so one that needs a late or failing answer queues it
 * for a single call. Values that change over time come through a subject in the page data, which
 * the expressions reach by its name.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import type { LocalFile } from '#lib/storage/files/media-value';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import type { PictureDefinition } from './picture.definition';

describe('a picture', () => {
  const files = {
    getAssetPath: vi.fn((name: string): Observable<string> => of(`asset/${name}`)),
    getAssetPathFromConfigName: (name: string) => of(`named/${name}`),
    getMediaPath: vi.fn((file?: LocalFile) => of(file ? `media/${file.fileName}` : '')),
  };
  beforeEach(() => {
    // Angular warns on the console when it marks an address as unsafe, as it does for the
    // javascript: row below.
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [{ provide: FileManagerService, useValue: files }],
    });
  });
  const page = useTestPage();
  // A plain subject replays nothing, so a test has to show the picture before it sends a photo.
  const photos = new Subject<LocalFile>();
  const fileOf = (fileName: string) => ({ fileName, origin: 'media' });
  const entryData = {
    photo: fileOf('a.png'),
    photos,
    // The back end's name of a file that is not here is a text.
    field: [{ thumb: 'far.png' }, { picture: fileOf('b.png'), thumb: fileOf('b-small.png') }],
  };
  const pageData = { currentRoute: 'home', entryData, flowData: {} };

  const show = (values: Record<string, unknown>, surroundings = {}) =>
    page.show<PictureDefinition>('Picture', values, { pageData, ...surroundings });
  // Null when the image has no src, which is what an empty address leads to.
  const shown = () => page.find('img').getAttribute('src');

  // The first two rows rely on 'asset' being the default type. The row with 'field' expects the
  // entry whose thumb is a text to be passed over, and in the next entry the thumb to win over the
  // picture.
  it.each([
    [{ asset: 'roof.png' }, 'asset/roof.png'],
    [{}, null],
    [{ type: 'evalAsset', evalAsset: '"logo"' }, 'named/logo'],
    [{ type: 'evalPath', evalPath: 'pageData.entryData.photo' }, 'media/a.png'],
    [{ type: 'evalPath', evalPath: 'pageData.entryData.none' }, null],
    [{ type: 'evalPath', evalPath: 'pageData.entryData.field' }, 'media/b-small.png'],
    [{ type: 'evalPath', evalPath: '[]' }, null],
    [{ type: 'path', path: 'https://pictures/a.png', asset: 'roof.png' }, 'https://pictures/a.png'],
    [{ type: 'path', path: 'javascript:alert(1)' }, 'unsafe:javascript:alert(1)'],
  ])('%j shows %s', (values, source) => {
    show(values);
    expect(shown()).toBe(source);
  });

  it('stands for all others in a template, where nothing is evaluated', () => {
    // The expression would call this function, but getDisplayPath returns the default picture
    // before it looks at the type.
    const evaluate = vi.fn();
    const surroundings = { pageData: { ...pageData, evaluate }, configTemplate: true };
    show({ type: 'evalPath', evalPath: 'pageData.evaluate()' }, surroundings);
    expect(shown()).toBe('assets/images/image_placeholder.jpg');
    expect(evaluate).not.toHaveBeenCalled();
  });

  it('shows each new value, however late the file of the one before is found', () => {
    const late = new Subject<string>();
    show({ type: 'evalPath', evalPath: 'pageData.entryData.photos' });
    // Only the first photo gets the late answer. The second one meets the usual fake, which
    // answers at once.
    files.getMediaPath.mockReturnValueOnce(late);
    photos.next({ fileName: 'first.png', origin: 'media' });
    photos.next({ fileName: 'second.png', origin: 'media' });
    // By now switchMap has left the first search for the second, so this answer no longer reaches
    // the image.
    late.next('first');
    page.check();
    expect(shown()).toBe('media/second.png');
  });

  it('shows the next value after one whose file cannot be found', () => {
    const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    show({ type: 'evalPath', evalPath: 'pageData.entryData.photos' });
    // The error is caught inside the search for this one file, so the stream of photos stays
    // subscribed and the second photo still arrives.
    files.getMediaPath.mockReturnValueOnce(throwError(() => 'lost'));
    photos.next({ fileName: 'first.png', origin: 'media' });
    expect([shown(), handleError.mock.calls]).toEqual([null, [['lost']]]);
    photos.next({ fileName: 'second.png', origin: 'media' });
    expect(shown()).toBe('media/second.png');
  });

  it('keeps the picture during an update, and drops it when that fails', () => {
    const answer = new Subject<string>();
    const answers: Observable<string>[] = [answer, throwError(() => new Error('lost'))];
    const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const definition = show({ asset: 'roof.png', updateOnEvent: true });
    // Queued after the first picture is shown, so the first update gets the answer that is still
    // to come, and the second one the error.
    answers.forEach((path) => files.getAssetPath.mockReturnValueOnce(path));

    definition.updateObs.next();
    page.check();
    // An update does not empty the image by itself. The src changes when an address arrives.
    expect(shown()).toBe('asset/roof.png');
    answer.next('new');
    page.check();
    expect(shown()).toBe('new');

    definition.updateObs.next();
    page.check();
    expect(shown()).toBeNull();
    expect(handleError).toHaveBeenCalledWith(new Error('lost'));
  });
});
