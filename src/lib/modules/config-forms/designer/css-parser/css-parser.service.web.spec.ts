/*
 * Runs the style sheet service on five short sheets, which Angular's HTTP testing controller
 * serves. The first test follows a class from the requests through parsing and merging to the text
 * for each platform, and shows that later calls need no new requests. The second lets one request
 * fail and checks that the next call loads the sheets anew.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { CssParserService } from './css-parser.service';
import type { ParsedCss } from './css-parser.service';

const SHEETS = {
  'web-and-app-common.css': '.a { color: red; width: 1px } .b { color: blue }',
  'app-common.css': '.a { color: green; horizontal-align: left }',
  'android-specific.css': '/* .a { color: grey } */',
  'ios.specific.css': '.a { color: pink } .ab { color: black }',
  'web-specific.css': '@media print { .a { background: url(data:image/png;base64,AA==); } }',
};

let service: CssParserService;
let http: HttpTestingController;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  service = TestBed.inject(CssParserService);
  http = TestBed.inject(HttpTestingController);
});

function answer(): void {
  Object.entries(SHEETS).forEach(([name, text]) => http.expectOne(`css/${name}`).flush(text));
}

it('tells what each platform sets for a class, and reads the style sheets once', () => {
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  const texts = ({ web, android, ios }: ParsedCss) =>
    [web, android, ios].map((ruleSets) => service.decodeParsedCss(ruleSets));
  const found: string[][] = [];
  service.getParsedCssForClass('a').subscribe((css) => found.push(texts(css)));
  answer();
  // Nobody answers requests from here on, so this call and the next can only add to the list if
  // the sheets were kept.
  service.getParsedCssForClass('b').subscribe((css) => found.push(texts(css)));
  service.getParsedCssForClass('none').subscribe((css) => found.push(texts(css)));
  // On Android the only rule is commented out, so the green of the app sheet beats the red of the
  // common one, which still adds its width of 1px.
  expect(found).toEqual([
    [
      '{\n    background: url(data:image/png;base64,AA==);\n    color: red;\n    width: 1px;\n}',
      '{\n    color: green;\n    horizontal-align: left;\n    width: 1px;\n}',
      '{\n    color: pink;\n    horizontal-align: left;\n    width: 1px;\n}',
    ],
    Array(3).fill('{\n    color: blue;\n}'),
    ['', '', ''],
  ]);
});

it('tries again after a style sheet was missing', () => {
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  const failed = vi.fn();
  service.getGobalParsedCss().subscribe({ error: failed });
  http.expectOne('css/app-common.css').flush('', { status: 404, statusText: 'missing' });
  expect(failed).toHaveBeenCalledOnce();
  const loaded = vi.fn();
  service.getGobalParsedCss().subscribe(loaded);
  // When one request fails, forkJoin cancels the other four. They still turn up in match, and
  // flushing a cancelled request would throw.
  http.match(() => true).forEach((request) => !request.cancelled && request.flush(''));
  expect(loaded).toHaveBeenCalledWith({ web: [], android: [], ios: [] });
});
