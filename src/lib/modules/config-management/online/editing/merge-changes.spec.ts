/*
 * Pins down the three-way merge of what is stored, what was opened and what was edited. The table
 * covers the default choice between two changes, and the tests after it pass a `choose` of their
 * own to see when it is asked.
 */
import { mergeChanges } from './merge-changes';

/**
 * These entries have no name of their own, so the merge names them by their whole content. The
 * second of two equal ones gets a space behind its name.
 */
const groups = (...routes: string[]) => routes.map((route) => ({ type: 'read', routes: [route] }));

// Unnamed or renamed entries are matched by the lines of their JSON, and more than half must be
// shared. `visits` has 17 lines and `rounds` 23, of which 16 are shared, about 0.7, so they count
// as one entry. In the case with `theirs`, the copy has a new order, so its order leads, and
// `theirs` comes behind `c`, as it does in the stored list.
it.each<{ keeps: string; opened: unknown; stored: unknown; edited: unknown; merged: unknown }>([
  {
    keeps: 'the changes of two properties, and what only one of them deleted or added',
    opened: { launchPage: 'home', loginPage: 'login', old: 1, older: 2 },
    stored: { launchPage: 'list', loginPage: 'login', older: 2, bucket: 'b' },
    edited: { launchPage: 'home', loginPage: 'entry', old: 1, path: 'p' },
    merged: { launchPage: 'list', loginPage: 'entry', bucket: 'b', path: 'p' },
  },
  {
    keeps: 'what was changed, when the other one deleted it',
    opened: { a: { text: 'a' }, b: { text: 'b' } },
    stored: { a: { text: 'changed' } },
    edited: { b: { text: 'changed' } },
    merged: { a: { text: 'changed' }, b: { text: 'changed' } },
  },
  {
    keeps: 'entries by their names, and the new order',
    opened: [{ name: 'a' }, { name: 'b' }, { name: 'c' }],
    stored: [{ name: 'a' }, { name: 'b', type: 'TEXT' }, { name: 'c' }, { name: 'theirs' }],
    edited: [{ name: 'c' }, { name: 'b', size: 60 }, { name: 'own' }],
    merged: [
      { name: 'c' },
      { name: 'theirs' },
      { name: 'b', type: 'TEXT', size: 60 },
      { name: 'own' },
    ],
  },
  {
    keeps: 'entries without a name, line by line',
    opened: groups('home', 'list', 'list'),
    stored: [...groups('home'), { type: 'exit', routes: ['new'] }, ...groups('list', 'list')],
    edited: [{ type: 'read', routes: ['home', 'visit'] }, ...groups('list'), ...groups('own')],
    merged: [
      { type: 'read', routes: ['home', 'visit'] },
      { type: 'exit', routes: ['new'] },
      ...groups('list'),
      ...groups('own'),
    ],
  },
  {
    keeps: 'an entry whose properties are stored in another order by now',
    opened: [...groups('home'), ...groups('list')],
    stored: [
      { routes: ['home'], type: 'read' },
      { routes: ['list', 'site'], type: 'read' },
    ],
    edited: [{ type: 'read', routes: ['home', 'own'] }, ...groups('list')],
    merged: [
      { type: 'read', routes: ['home', 'own'] },
      { routes: ['list', 'site'], type: 'read' },
    ],
  },
  {
    keeps: 'a change in an entry that has another name by now',
    opened: [{ name: 'visits', pageGroups: groups('home', 'list') }],
    stored: [{ name: 'rounds', pageGroups: groups('home', 'list', 'site') }],
    edited: [{ name: 'visits', pageGroups: groups('home', 'list', 'own') }],
    merged: [{ name: 'rounds', pageGroups: groups('home', 'list', 'site', 'own') }],
  },
])('keeps $keeps', ({ stored, opened, edited, merged }) => {
  const before = JSON.stringify([stored, opened, edited]);
  // Compared as text, because `toEqual` would overlook the order of properties.
  expect(JSON.stringify(mergeChanges(stored, opened, edited))).toBe(JSON.stringify(merged));
  // The result may share objects with the inputs, so the merge must not write to them.
  expect(JSON.stringify([stored, opened, edited])).toBe(before);
});

it('asks only about what both changed', () => {
  // Only `text` differs in all three versions. `style` was changed in the stored one alone, so it
  // becomes `red` without a question.
  const piece = (text: string, style: string) => [
    { class: 'Label', object: { id: 'a', text, style } },
  ];
  const asked: unknown[] = [];
  const merged = mergeChanges(
    piece('theirs', 'red'),
    piece('text', ''),
    piece('own', ''),
    (stored, edited, path) => {
      asked.push([stored, edited, path.join()]);
      return stored;
    },
  );
  expect(merged).toEqual(piece('theirs', 'red'));
  // A list entry stands in the path by its name, here the id `a`, not by its index.
  expect(asked).toEqual([['theirs', 'own', 'a,object,text']]);
});

it('an empty list that the copy leaves out is no change', () => {
  const [opened, stored] = [[], [{ id: 'theirs' }]].map((elements) => ({ elements }));
  // If this were asked about `elements`, it would return `undefined`, and the stored entry would
  // vanish from the result.
  const preferCopy = (_stored: unknown, edited: unknown) => edited;
  expect(mergeChanges<object>(stored, opened, { text: 'own' }, preferCopy)).toEqual({
    ...stored,
    text: 'own',
  });
});
