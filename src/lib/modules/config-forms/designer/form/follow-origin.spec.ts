/*
 * Plays through edits of a piece that follows an origin, from the open form to the saved
 * configuration and back. The helpers form a cycle: a piece is found, opened and changed, its form
 * is applied and written, and the result becomes the configuration that the next lookup reads. The
 * origin is changed the same way, so its effect on followers is seen in saved pieces as well as in
 * forms that were open meanwhile. Each test starts with a new set of forms and a fresh
 * configuration.
 */
import { ConfigWriterService } from '#lib/config-management/online/editing/config-writer.service';
import { applyOrigin } from '#lib/config-management/online/editing/inheritance';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPiece } from '#lib/documents/config-document';
import { applyOriginTo, copyOriginList, followOrigin, followOriginTogether } from './follow-origin';
import type { OpenPiece } from './open-piece';
import { OpenPiecesService } from './open-pieces.service';

let forms: OpenPiecesService;

beforeEach(() => {
  registerTestKinds();
  forms = new OpenPiecesService();
  // It refers by id to the piece "first", which stands beside its parent in the origin. The last
  // test needs this reference.
  const condition = storedPiece('Panel', 'condition', { actionId: 'first' });
  const origin = storedPiece('Panel', 'origin', {
    text: 'Text',
    colour: 'red',
    inheritData: { isOrigin: true, originLabel: 'Group' },
    elements: [
      storedPiece('Panel', 'first'),
      storedPiece('Panel', 'second', { elements: [condition] }),
    ],
  });
  // The follower has its origin from the start, while "free" gets it within a test.
  const follower = applyOrigin(storedPiece('Panel', 'follower'), origin);
  const free = storedPiece('Panel', 'free', { text: 'Free' });
  useConfiguration([
    storedPage('home', { elements: [origin] }),
    storedPage('list', { elements: [follower, free] }),
  ]);
});

const find = (id: string) => ConfigBrowserService.getConfigPieceById(id) as StoredPiece;
const open = (id: string) => forms.open(find(id));

function save(form: OpenPiece): StoredPiece {
  // The form is applied to the piece as it is stored now, not as it was when the form opened.
  const change = { elementRaw: form.applyTo(find(form.id)), orphanRemove: false };
  const { configuration } = new ConfigWriterService().write(StaticConfig.getWholeConfig(), {
    type: 'updateElement',
    ...change,
  });
  // Puts the written configuration in place of the current one; otherwise the lookup below would
  // return the piece from before the save.
  Object.assign(StaticConfig.config.configVersion as object, { configRaw: configuration });
  // The next opening then starts from the stored piece instead of this form.
  forms.forget(form);
  return find(form.id);
}

function change(id: string, values: object): void {
  const form = open(id);
  Object.entries(values).forEach(([name, value]) => form.write(name, value));
  save(form);
}

// In both cases the colour "red" of the origin is typed over with "own". When the origin turns to
// "New" and "blue", the text still follows but the colour stays.
it.each([
  { name: 'that it had', id: 'follower', isNew: false },
  { name: 'that it was just given', id: 'free', isNew: true },
])('a value typed over one of an origin $name stays', ({ id, isNew }) => {
  const form = open(id);
  if (isNew) {
    applyOriginTo(form, find('origin'));
  }
  form.write('colour', 'own');
  save(form);
  change('origin', { text: 'New', colour: 'blue' });
  expect(find(id).object).toMatchObject({ text: 'New', colour: 'own' });
});

it('a form with changes shows what its origin holds by now', () => {
  const form = open('follower');
  form.write('colour', 'own');
  const other = open('free');
  applyOriginTo(other, find('origin'));
  // Both forms are still open here, and hold "Text" from before.
  change('origin', { text: 'New' });
  for (const id of ['follower', 'free']) {
    // Opening again gives the form with its unsaved changes, brought up to date with the origin.
    expect(open(id).read('text')).toBe('New');
    // Saving must not put the older "Text" back.
    expect(save(open(id)).object['text']).toBe('New');
  }
  expect(find('follower').object['colour']).toBe('own');
});

it('a value that was set free and tied again follows', () => {
  const form = open('follower');
  followOrigin(form, 'text', false);
  form.write('text', 'Own');
  followOrigin(form, 'text', true);
  // Tying it again drops "Own" and restores what the origin holds.
  expect(form.read('text')).toBe('Text');
  // The colour is typed over without being set free first, and is saved as not following all the
  // same.
  form.write('colour', 'own');
  expect(save(form).object.inheritData?.fields).toMatchObject({ text: true, colour: false });
});

it('values that follow together are set free together', () => {
  const form = open('follower');
  // Used only when the values are set free. The empty colour is a value like the other and must
  // replace "red".
  const freeValues = { text: 'Start', colour: '' };
  followOriginTogether(form, freeValues, false);
  expect([form.read('text'), form.read('colour')]).toEqual(['Start', '']);
  expect(form.inheritData.fields).toMatchObject({ text: false, colour: false });
  // The same values are passed again, but now those of the origin win.
  followOriginTogether(form, freeValues, true);
  expect([form.read('text'), form.read('colour')]).toEqual(['Text', 'red']);
  expect(form.inheritData.fields).toMatchObject({ text: true, colour: true });
});

it('a list copied from the origin names the pieces beside the follower', () => {
  const form = open('follower');
  // The children are wrapped by the form itself, so that the copied list becomes part of its
  // changes.
  const [first, second] = form.readList('elements').map((child) => form.part(child));
  copyOriginList(second, 'elements');
  const [condition] = second.readList('elements').map((child) => second.part(child));
  // In the origin the condition names "first". The copy must name the follower's own first child,
  // or it would act on a piece of the origin.
  expect(condition.read('actionId')).toBe(first.id);
});
