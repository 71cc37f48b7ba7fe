/*
 * Drives a table of two columns through its buttons and fields, with a fake server in place of the
 * network. Each test calls `show`, then settles the request that the table sends at once, through
 * `answer` or directly. `press` and `type` act as the user, and `places` reads the order of the
 * rows back from the page.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

describe('a table', () => {
  beforeEach(() => {
    // The testing provider has to come second, because it replaces the backend that
    // `provideHttpClient` sets up.
    const providers = [provideHttpClient(), provideHttpClientTesting()];
    TestBed.configureTestingModule({ providers });
  });
  const page = useTestPage();
  let server: HttpTestingController;

  beforeEach(() => {
    server = TestBed.inject(HttpTestingController);
    // Failures that the tests cause on purpose reach the `ErrorHandler`, which is silenced here.
    vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
  });

  const columns = [
    { label: 'Place', databaseColumn: 'place' },
    { label: 'Hours', databaseColumn: 'hours' },
  ];
  const show = () => {
    const apiUrl = 'https://records.test/all';
    page.show('Table', { columns, apiUrl, fastSearch: true, filterSearch: true });
  };
  const answer = (query: string, rows: object[]) => {
    // `expectOne` throws unless exactly one open request has this address, so the query is checked
    // to the letter, and a request sent twice fails too.
    server.expectOne(`https://records.test/all${query}`).flush(rows);
    page.check();
  };
  const press = (text: string) => {
    page
      .findAll('button')
      .find((button) => button.textContent.trim() === text)
      ?.click();
    page.check();
  };
  const type = (placeholder: string, text: string) => {
    // The placeholder stands unquoted in the selector, so it must be a plain identifier: "Hours"
    // works, a text with a space would not.
    const field = page.find<HTMLInputElement>(`input[placeholder=${placeholder}]`);
    field.value = text;
    // Setting `value` from code fires no event, so the table would not hear of the text without
    // this one.
    field.dispatchEvent(new Event('input'));
  };
  const places = () => page.findAll('td:first-child').map(({ textContent }) => textContent);

  it('asks for what is searched and filtered, each alone', () => {
    show();
    // A missing `hours` gives an empty cell, but the number 0 has to appear as "0".
    answer('', [{ place: 'Bakery' }, { place: 'School', hours: 0 }]);
    expect(page.findAll('td').map(({ textContent }) => textContent)).toEqual([
      'Bakery',
      '',
      'School',
      '0',
    ]);
    type('seacrh', 'a & b');
    press('Rechercher');
    // The ampersand must arrive encoded, or it would begin another parameter.
    answer('?search=a%20%26%20b', []);
    press('Filtres');
    type('Hours', '2');
    press('Filtrer');
    // The filters send every column, also the empty one, and leave out the text that was searched
    // before.
    answer('?place=&hours=2', [{ place: 'Hotel' }]);
    // Clearing sends nothing by itself: "Hotel" stays until the filters are applied again, now
    // empty.
    press('Effacer');
    expect(places()).toEqual(['Hotel']);
    press('Filtrer');
    answer('?place=&hours=', []);
  });

  it('goes through the rows in order and page by page', () => {
    show();
    // The rows run from "Room 11" with 0 hours down to "Room 0" with 11, so ten fill the first
    // page and two are left for the second.
    answer(
      '',
      [...Array(12).keys()].map((hours) => ({ place: `Room ${11 - hours}`, hours })),
    );
    expect(places()).toHaveLength(10);
    press('table_next');
    expect(places()).toEqual(['Room 1', 'Room 0']);
    press('Place');
    // Numbers in a text count as numbers: "Room 10" and "Room 11" come last, where an order by
    // characters would end with "Room 8" and "Room 9". Sorting also stays on the second page.
    expect(places()).toEqual(['Room 10', 'Room 11']);
    press('Place');
    press('table_first');
    expect(places().slice(0, 3)).toEqual(['Room 11', 'Room 10', 'Room 9']);
    // The third press on a heading ends the sorting, after ascending and descending.
    press('Place');
    expect(page.findAll('[aria-sort]')).toEqual([]);
  });

  // Status 0 is how `HttpClient` tells that no response came. The last case succeeds, but with a
  // single record where a list is expected.
  it.each([
    { failure: 'a lost connection', options: { status: 0, statusText: '' }, key: 'unreachable' },
    { failure: 'an error', options: { status: 500, statusText: 'Error' }, key: 'refused' },
    { failure: 'a record', options: {}, key: 'unreadable' },
  ])('says why no rows came after $failure', ({ options, key }) => {
    show();
    answer('', [{ place: 'Bakery' }]);
    press('Rechercher');
    server.expectOne('https://records.test/all?search=').flush({}, options);
    page.check();
    // The alert holds two messages: the reason, and that the rows still shown are older ones.
    // Splitting at white space makes the layout of the template irrelevant.
    expect(page.find('[role=alert]').textContent.split(/\s+/).filter(Boolean)).toEqual([
      `table_${key}`,
      'table_older',
    ]);
    expect(places()).toEqual(['Bakery']);
    press('Rechercher');
    answer('?search=', []);
    expect(page.findAll('[role=alert]')).toEqual([]);
  });

  it('claims neither older rows nor an empty table when no answer ever came', () => {
    show();
    server.expectOne('https://records.test/all').error(new ProgressEvent('error'));
    page.check();
    // Without an earlier answer there are no older rows to mention, so the reason stands alone.
    expect(page.find('[role=alert]').textContent.trim()).toBe('table_unreachable');
    expect(page.findAll('app-list-notice')).toEqual([]);
  });
});
