/*
 * Runs the searches for style classes and for translation keys on one small page that holds a
 * single panel. The page and the panel share the class 'red', so the results also show the order
 * and the paths of the uses.
 */
import { findElementsAndPathUsingStyleClass } from './style-class-uses';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from './testing/test-configuration';
import { findElementsUsingTranslation } from './translation-uses';

beforeEach(() => {
  registerTestKinds();
  // Splitting 'big  red big' at single spaces gives 'big', '', 'red' and 'big'.
  const title = storedPiece('Panel', 'title', { titleStyle: 'big  red big', title: 'hello' });
  useConfiguration([storedPage('home', { style: 'red', elements: [title] })]);
});

it('lists the style classes that pages use, with the properties that name them', () => {
  const usesOf = (...search: Parameters<typeof findElementsAndPathUsingStyleClass>) =>
    findElementsAndPathUsingStyleClass(...search).map((use) => [
      use.className,
      use.element.object.id,
      use.properties.join(),
      use.path.join('/'),
    ]);
  const page = ['red', 'page-home', 'style', '0'];
  const title = ['red', 'title', 'titleStyle', '0/object/elements/0'];
  expect(usesOf('red')).toEqual([page, title]);
  // Names come in the order in which they first occur in a piece. 'big' occurs twice in the same
  // property, which is therefore listed twice.
  expect(usesOf(null)).toEqual([
    page,
    ['big', 'title', 'titleStyle,titleStyle', title[3]],
    ['', 'title', 'titleStyle', title[3]],
    title,
  ]);
  expect(usesOf('red', { pieceNames: ['Other'] })).toEqual([]);
});

it('finds the pieces that use a translation key', () => {
  const find = (excluded: string[]) => findElementsUsingTranslation('hello', excluded).length;
  expect([find([]), find(['title'])]).toEqual([1, 0]);
});
