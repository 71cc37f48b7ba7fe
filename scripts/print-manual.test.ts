/*
 * Compares the manual's present hash with the one behind the PDF.
 */
import { expect, it } from 'vitest';
import { isPrinted } from './print-manual.ts';

it('the PDF of the designer was printed from its present text: `npm run docs` prints it', () => {
  expect(isPrinted()).toBe(true);
});
