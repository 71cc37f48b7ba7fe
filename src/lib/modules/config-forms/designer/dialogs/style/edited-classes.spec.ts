/*
 * Tests the class list of the style dialog together with the functions that keep a single row
 * consistent. The first tests build an EditedClasses from a piece's names and the stored classes,
 * then look at its names, records and faults. The later ones call the row functions directly on a
 * row, which these change in place.
 */
import type { StyleClasses, StyleProperty } from '#lib/documents/config-document';
import { EditedClasses } from './edited-classes';
import { changeProperty, createStyleRow, fitUnit, followAndroid, followWeb } from './style-row';

const row = (propertyName: string, values: Partial<StyleProperty> = {}): StyleProperty => ({
  ...createStyleRow(),
  propertyName,
  ...values,
});
/**
 * The properties are keyed by name, as toRecords builds them, so two rows of the same name would
 * leave just the last.
 */
const classOf = (className: string, ...rows: StyleProperty[]): StyleClasses => ({
  [className]: {
    className,
    properties: Object.fromEntries(rows.map((each) => [each.propertyName, each])),
  },
});
const stored = { ...classOf('title', row('color', { webValue: 'red' })), ...classOf('empty') };

it('keeps every name of the piece, and makes no class of what only style sheets know', () => {
  // The double blank yields an empty name, which is dropped. "global" is not stored and has no
  // rows, so it stays out of the records, while "empty" is stored and therefore kept without rows.
  const classes = new EditedClasses('title  global empty', stored);
  expect(classes.styles).toBe('title global empty');
  expect(classes.toRecords()).toEqual(stored);
});

it('changes nothing in the project before it is saved', () => {
  const classes = new EditedClasses('title', structuredClone(stored));
  classes.listed[0].rows[0].webValue = 'blue';
  expect(new EditedClasses('title', stored).toRecords()).toEqual({ title: stored['title'] });
  expect(classes.toRecords()['title'].properties['color'].webValue).toBe('blue');
});

it('leaves a removed class to the project, and lists one only once', () => {
  const classes = new EditedClasses('title', stored);
  // Already listed, so this returns early and the row with the colour survives.
  classes.add('title');
  classes.add('new');
  expect(classes.listed[0].rows).toHaveLength(1);
  classes.remove(classes.listed[0]);
  expect(classes.styles).toBe('new');
  // A class given through add is recorded even with no rows, unlike an unknown name that came with
  // the piece.
  expect(classes.toRecords()).toEqual(classOf('new'));
});

// A row with neither name nor values is ignored. Otherwise the name must match the pattern and no
// value may hold a brace, while a semicolon is allowed, as pictures in data URLs contain one.
it.each([
  { name: 'an empty row', added: row(''), isSound: true },
  { name: 'a value without a property', added: row('', { webValue: '1' }), isSound: false },
  { name: 'the end of a rule', added: row('color', { iosValue: 'red}' }), isSound: false },
  { name: 'a picture', added: row('background', { webValue: 'url(data:a;b)' }), isSound: true },
])('tells what would break the style sheet: $name', ({ added, isSound }) => {
  const classes = new EditedClasses('title', stored);
  classes.listed[0].rows.push(added);
  expect(classes.findFault() === undefined).toBe(isSound);
});

// A web margin of 12px becomes 6 without a unit on phones, and "auto" passes unhalved. The unknown
// "--own" has no conversion, so its value is copied and the null unit turns into an empty one.
it.each([
  { property: 'margin-top', web: ['12', 'px'], phone: ['6', ''] },
  { property: 'margin-top', web: ['auto', 'px'], phone: ['auto', ''] },
  { property: 'margin-top', web: ['', 'px'], phone: ['', ''] },
  { property: 'color', web: ['red', null], phone: ['red', ''] },
  { property: '--own', web: ['1', null], phone: ['1', ''] },
])('phones follow the web: $property $web', ({ property, web, phone }) => {
  const [webValue, webUnit] = web;
  const followed = row(property, { webValue, webUnit });
  followWeb(followed);
  const [androidValue, androidUnit] = phone;
  expect(followed).toMatchObject({ androidValue, androidUnit });
  expect([followed.iosValue, followed.iosUnit]).toEqual(phone);

  // With webMobileSame off, followWeb returns at once and 99 goes nowhere. The row still has
  // iosAndroidSame from createStyleRow, so followAndroid carries the 7 over to iOS.
  Object.assign(followed, { webMobileSame: false, webValue: '99', androidValue: '7' });
  followWeb(followed);
  followAndroid(followed);
  expect([followed.androidValue, followed.iosValue]).toEqual(['7', '7']);
});

// The values are typed one after another into the same row. "1." still looks like a number and
// keeps its %, but "24e" does not, so the px that "24" had received is taken away again. An empty
// unit counts as chosen and stays.
it.each([
  { property: 'font-size', unit: null, values: ['24'], fitting: 'px' },
  { property: 'font-size', unit: '%', values: ['1', '1.', '1.5'], fitting: '%' },
  { property: 'width', unit: '', values: ['0'], fitting: '' },
  { property: 'width', unit: null, values: ['24', '24e', '24em'], fitting: null },
  { property: 'color', unit: null, values: ['1'], fitting: null },
])('a number gets a unit where it needs one: $property $values', (typed) => {
  const edited = row(typed.property, { webUnit: typed.unit });
  for (const webValue of typed.values) {
    edited.webValue = webValue;
    fitUnit(edited);
  }
  expect(edited.webUnit).toBe(typed.fitting);
});

// Opacity has no units, so px is dropped before the phones follow. A bare 40 gets px as a height
// and is then halved to 20, whereas an unknown property keeps 40px as it is.
it.each([
  { from: 'width', to: 'opacity', web: '0.5px', android: '0.5' },
  { from: 'color', to: 'height', web: '40', android: '20' },
  { from: 'width', to: '--own', web: '40px', android: '40px' },
  { from: 'width', to: 'height', web: '50%', android: '50%' },
])('a value goes along from $from to $to', ({ from, to, web, android }) => {
  // "40" leaves an empty unit, which must become null: fitUnit fills in px for null but not for an
  // empty string.
  const [, webValue, webUnit] = /^([\d.]+)(.*)$/.exec(web) as string[];
  const edited = row(from, { webValue, webUnit: webUnit || null });
  changeProperty(edited, to);
  expect(`${edited.androidValue}${edited.androidUnit}`).toBe(android);
});
