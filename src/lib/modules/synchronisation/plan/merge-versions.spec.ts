/*
 * Checks how two versions of a document are merged with the one that both sides held before. Most
 * cases state the three versions, the merged document and whether it is ahead, which means that it
 * keeps a change from here that the back end lacks. Plain fields and links come first, then a
 * field that both sides changed, then lists of pictures. Pictures are written as strings of
 * letters, and the naming function given to the merge ties the two spellings of a letter together.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import {
  createTable,
  field,
  loadMigrations,
  relation,
} from '#lib/storage/database/testing/test-schema';
import { mergeVersions } from './merge-versions';

/**
 * One field for each kind of value that is compared in its own way: text, JSON, pictures and a
 * link. The cases leave out the fields they don't concern.
 */
const fields = [
  field('api_id', 'INTEGER'),
  field('title'),
  field('remark'),
  field('checks', 'JSON'),
  field('photos', 'IMAGE'),
  relation('client', 'customer'),
];

// The link above leads to this table, so the configuration has to know it before any case runs.
beforeAll(() => void loadMigrations(createTable('01', 'customer', field('name'))));
// The configuration is static and shared, so it is emptied again for whatever runs next.
afterAll(() => void (StaticConfig.config = StaticConfig.getBaseEmpty()));

/** Each letter is a picture. The back end calls those that came from here by their capitals. */
const pictures = (names: string) =>
  [...names].map((name) => ({ picture: name < 'a' ? name : { fileName: name, origin: 'media' } }));

/**
 * Cases that don't say which side is later pass undefined, and the default of true applies.
 */
function merge(
  before: DocumentRecord,
  here: DocumentRecord,
  there: DocumentRecord,
  isHereLater = true,
) {
  // Stands in for the names that the back end gives: file "b" answers "B", the same as the plain
  // name "B", so both count as one picture. An entry without a picture answers an empty text.
  return mergeVersions(fields, { before, here, there, isHereLater }, (entry) => {
    const picture = entry?.picture ?? '';
    return typeof picture === 'string' ? picture : picture.fileName.toUpperCase();
  });
}

// A field follows the side that changed it, and a mere difference in spelling is no change: 2
// equals "2", null equals an empty text, and members of JSON may change places. That is why oil
// becomes 5 although the other side is later: there it is still 1. Between two texts a leading
// zero does count, so "0612" replaces "612", but the number 612 counts as the old "612" and leaves
// the "0612" from here standing. A field that the back end leaves out keeps the value from here.
it.each([
  {
    when: 'each side has changed another field',
    before: { title: 'a', remark: 'a' },
    here: { title: 'b', remark: 'a' },
    there: { title: 'a', remark: 'c' },
    document: { title: 'b', remark: 'c' },
    isAhead: true,
  },
  {
    when: 'only the other side has changed anything',
    before: { title: 'a', remark: 'a' },
    here: { title: 'a', remark: 'a' },
    there: { title: 'a', remark: '' },
    document: { title: 'a', remark: '' },
    isAhead: false,
  },
  {
    when: 'both have changed to the same',
    before: { title: '1' },
    here: { title: '2' },
    there: { title: 2 },
    document: { title: '2' },
    isAhead: false,
  },
  {
    when: 'the back end writes values otherwise',
    before: { checks: '{"a": 1}', title: null },
    here: { checks: '{"a": 1}', title: 'b' },
    there: { checks: { a: 1 }, title: '' },
    document: { checks: '{"a": 1}', title: 'b' },
    isAhead: true,
  },
  {
    when: 'the database of the back end has an order of its own for members',
    before: { checks: '{"oil": 1, "air": [{"b": 2, "a": 3}]}', title: 'a' },
    here: { checks: '{"oil": 5, "air": [{"b": 2, "a": 3}]}', title: 'a' },
    there: { checks: '{"air": [{"a": 3, "b": 2}], "oil": 1}', title: 'b' },
    isHereLater: false,
    document: { checks: '{"oil": 5, "air": [{"b": 2, "a": 3}]}', title: 'b' },
    isAhead: true,
  },
  {
    when: 'the user has given the first answer',
    before: { checks: 'null', title: 'a' },
    here: { checks: '[1]', title: 'a' },
    there: { checks: null, title: 'b' },
    isHereLater: false,
    document: { checks: '[1]', title: 'b' },
    isAhead: true,
  },
  {
    when: 'others have put a zero before a text that looks like a number',
    before: { title: '612', remark: 'a' },
    here: { title: '612', remark: 'b' },
    there: { title: '0612', remark: 'a' },
    document: { title: '0612', remark: 'b' },
    isAhead: true,
  },
  {
    when: 'the user has done so, and the back end makes numbers of such texts',
    before: { title: '612', remark: '07' },
    here: { title: '0612', remark: '07' },
    there: { title: 612, remark: 7 },
    document: { title: '0612', remark: '07' },
    isAhead: true,
  },
  {
    when: 'the back end leaves a field out',
    before: { title: 'a', remark: 'a' },
    here: { title: 'b', remark: 'a' },
    there: { remark: 'c' },
    document: { title: 'b', remark: 'c' },
    isAhead: true,
  },
  {
    when: 'the user has taken a link away',
    before: { client: 5, client_localDB: -2 },
    here: { client: -1, client_localDB: -2 },
    there: { client: { api_id: 5 }, title: 'c' },
    document: { client: -1, client_localDB: -2, title: 'c' },
    isAhead: true,
  },
  {
    when: 'a link here leads to a document that the back end does not know yet',
    before: { client: 5, client_localDB: -2 },
    here: { client: -1, client_localDB: 7 },
    there: { client: 5 },
    document: { client: -1, client_localDB: 7 },
    isAhead: true,
  },
  {
    when: 'that link has left without its key and others have changed the document',
    before: { client: -1, client_localDB: 7 },
    here: { client: 6, client_localDB: -2 },
    there: { client: -1, title: 'c' },
    document: { client: 6, client_localDB: -2, title: 'c' },
    isAhead: true,
  },
  {
    when: 'others have made another link',
    before: { client: -1, client_localDB: 7 },
    here: { client: -1, client_localDB: 7 },
    there: { client: 8 },
    document: { client: 8 },
    isAhead: false,
  },
])('merges when $when', ({ before, here, there, isHereLater, document, isAhead }) => {
  // No case of this table has pictures, so nothing can be left to fetch.
  const merged = { document, isAhead, isIncomplete: false };
  expect(merge(before, here, there, isHereLater)).toEqual(merged);
});

// Both sides changed the title, from a to b here and to c there. Only then does it matter who was
// later, and if c wins, nothing is left to send.
it.each([
  { isHereLater: true, title: 'b', isAhead: true },
  { isHereLater: false, title: 'c', isAhead: false },
])('takes the later change of one field: here $isHereLater', ({ isHereLater, title, isAhead }) => {
  const merged = merge({ title: 'a' }, { title: 'b' }, { title: 'c' }, isHereLater);
  // Compares only the members named here, so the rest of the result may be anything.
  expect(merged).toMatchObject({ document: { title }, isAhead });
});

// The order of the back end comes first, and what was added here follows: "ab" and "AC" give
// "aCb". Each entry counts once, so if one "a" of "aba" is removed here, "ABA" loses only its
// first "A" and "ba" remains.
it.each([
  {
    when: 'both have added one',
    before: 'a',
    here: 'ab',
    there: 'AC',
    merged: 'aCb',
    isAhead: true,
  },
  {
    when: 'one was removed here',
    before: 'ab',
    here: 'b',
    there: 'ABC',
    merged: 'bC',
    isAhead: true,
  },
  {
    when: 'one was removed there',
    before: 'ab',
    here: 'abc',
    there: 'B',
    merged: 'bc',
    isAhead: true,
  },
  {
    when: 'both have replaced one',
    before: 'a',
    here: 'b',
    there: 'C',
    merged: 'Cb',
    isAhead: true,
  },
  {
    when: 'both have removed one',
    before: 'ab',
    here: 'b',
    there: 'B',
    merged: 'b',
    isAhead: false,
  },
  {
    when: 'one came from here already',
    before: '',
    here: 'a',
    there: 'AB',
    merged: 'aB',
    isAhead: false,
  },
  {
    when: 'one of two equal ones was removed here',
    before: 'aba',
    here: 'ab',
    there: 'ABA',
    merged: 'ba',
    isAhead: true,
  },
  {
    when: 'others have added the same one again',
    before: 'a',
    here: 'a',
    there: 'AA',
    merged: 'aA',
    isAhead: false,
  },
  {
    when: 'only others have changed some',
    before: 'a',
    here: 'a',
    there: 'BC',
    merged: 'BC',
    isAhead: false,
  },
])('merges pictures when $when', ({ before, here, there, merged, isAhead }) => {
  const versions = [before, here, there].map((names) => ({ photos: pictures(names) }));
  const [first, second, third] = versions;
  // A capital left in the merged string is a picture that only the back end has, so the result
  // must be incomplete: "aCb" is, "bc" is not.
  expect(merge(first, second, third)).toEqual({
    document: { photos: pictures(merged) },
    isAhead,
    isIncomplete: merged.toLowerCase() !== merged,
  });
});
