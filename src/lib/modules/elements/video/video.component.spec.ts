/*
 * Tests which address the player gets from a path or an expression, when it keeps a running video,
 * and how it recovers from failures. One mock stands behind the file services of both builds, so
 * the tests do not depend on the platform. The subject `films` plays the part of an expression
 * whose value changes over time.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { MediaService } from '#variant/storage/files/media.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import type { VideoDefinition } from './video.definition';

const film = { fileName: 'film.mp4', origin: 'media' };
const find = vi.fn((): Observable<unknown> => of('https://server/film.mp4'));

beforeEach(() => {
  // The component calls `load` whenever it empties the player, and a simulated DOM may not
  // implement it.
  HTMLMediaElement.prototype.load = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: MediaService, useValue: { loadMedia: find } },
      { provide: FileManagerService, useValue: { getMediaPath: find } },
    ],
  });
});
const page = useTestPage();
const films = new Subject<unknown>();
const pageData = {
  currentRoute: 'home',
  entryData: { film, films, old: { assetName: 'old.mp4' } },
  flowData: {},
};
const shown = () => page.find('video').getAttribute('src');

// An expression wins over a path, and one that fails gives no video instead of falling back to
// "a". A name between underscores is an asset still to be chosen, so it plays nothing.
it.each([
  [{ path: 'https://server/a.mp4' }, 'https://server/a.mp4'],
  [{ path: 'a', evalPath: 'pageData.entryData.film' }, 'https://server/film.mp4'],
  [{ evalPath: 'pageData.entryData.old' }, 'https://server/film.mp4'],
  [{ path: '_asset_' }, null],
  [{ path: 'a', evalPath: 'pageData.entryData.none.film' }, null],
  [{}, null],
])('%j plays %s', (values, source) => {
  page.show('Video', values, { pageData });
  expect(shown()).toBe(source);
});

it('goes on playing the same video when the page changes', () => {
  const values = { evalPath: 'pageData.entryData.films', updateOnEvent: true };
  const definition = page.show<VideoDefinition>('Video', values, { pageData });
  // Forgets earlier calls but keeps the answer of the mock, so the counts below begin at zero.
  find.mockClear();
  films.next(film);
  // The event makes the component subscribe to `films` anew. The copy that follows is another
  // object with the same file name, so the file is not looked up again.
  definition.updateObs.next();
  films.next({ ...film });
  expect(find).toHaveBeenCalledOnce();
  films.next({ ...film, fileName: 'other.mp4' });
  expect(find).toHaveBeenCalledTimes(2);
});

it('shows its label, and reports a video that cannot be read', () => {
  const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
  const values = { label: 'greeting', evalPath: 'pageData.entryData.films' };
  page.show('Video', values, { pageData });
  expect(page.text).toBe('Hello');
  // This failure belongs to one file: it is reported and empties the player, but the component
  // goes on listening, so the next file plays.
  find.mockReturnValueOnce(throwError(() => 'no file'));
  films.next(film);
  expect(shown()).toBeNull();
  films.next({ ...film, fileName: 'other.mp4' });
  expect(shown()).toBe('https://server/film.mp4');
  // An error of the expression itself ends the subscription. The subject is shared by the tests
  // and stays failed, so those that use it have to come before this one.
  films.error(new Error('lost'));
  expect(handleError.mock.calls).toEqual([['no file'], [new Error('lost')]]);
});
