/*
 * Shows the container on the test page and compares the trimmed text of its copies, first for a
 * fixed number and then for a list that an expression gives. One label per copy evaluates an
 * expression on its page data, so the text tells which data a copy received.
 */
import { BehaviorSubject } from 'rxjs';
import type { PageData } from '#lib/config-forms/definitions/context';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

describe('a collection', () => {
  const page = useTestPage();
  const label = (evalText: string) => ({ class: 'Label', object: { id: evalText, evalText } });
  const getCopies = () => page.findAll('.app-copy').map((copy) => copy.textContent.trim());

  // The count comes from a loop that runs while the index is below repeatNumber. So 2.5 gives the
  // indexes 0, 1 and 2, '3' is compared as a number, and 'many' becomes NaN, for which the first
  // comparison already fails.
  it.each([
    { repeatNumber: 3, copies: 3 },
    { repeatNumber: '3', copies: 3 },
    { repeatNumber: 2.5, copies: 3 },
    { repeatNumber: 0, copies: 0 },
    { repeatNumber: 'many', copies: 0 },
  ])('repeats its elements $repeatNumber times', ({ repeatNumber, copies }) => {
    page.show('CollectionContainer', { repeatNumber, elements: [label('pageData.currentRoute')] });
    expect(getCopies()).toEqual(Array(copies).fill('home'));
  });

  it('gives each copy its style', () => {
    page.show('CollectionContainer', { repeatNumber: 2, elementStyle: 'card wide', elements: [] });
    expect(page.findAll('.app-copy.card.wide')).toHaveLength(2);
  });

  it('makes a copy for each entry, with page data of its own', () => {
    const entries = new BehaviorSubject<unknown>(['A', 'B']);
    const pageData: PageData = { currentRoute: 'home', entryData: {}, flowData: {} };
    page.show(
      'CollectionContainer',
      {
        sourceType: 'pictureCollection',
        evalImageCollectionSource: 'pageData.source()',
        elements: [label('pageData.entryData.collectionData')],
      },
      { pageData: { ...pageData, source: () => entries } as PageData },
    );
    expect(getCopies()).toEqual(['A', 'B']);
    // Each copy parses its own page data from JSON, so adding collectionData to it must not reach
    // the object that the page was given.
    expect(pageData.entryData).toEqual({});
    // The source stays open after its first list, and a later list replaces the copies instead of
    // adding to them.
    entries.next(['C']);
    page.check();
    expect(getCopies()).toEqual(['C']);
  });

  // None of these gives an array. An object with a length of 2 would pass a looser check, but the
  // list has to satisfy Array.isArray.
  it.each(['', 'null', '"text"', '({ length: 2 })', 'nobody.knows.this'])(
    'shows no copy for the source %j',
    (evalImageCollectionSource) => {
      vi.spyOn(console, 'error').mockReturnValue();
      const elements = [label('1')];
      const sourceType = 'pictureCollection';
      page.show('CollectionContainer', { sourceType, evalImageCollectionSource, elements });
      expect(getCopies()).toEqual([]);
    },
  );
});
