/*
 * Tests how `AttributeManager` completes a new piece and what it leaves out when storing one. Two
 * small piece classes, a note and its replies, are registered with the static decoder for each
 * test and removed afterwards. Tests create notes through the decoder, then look at the piece
 * itself or at its stored form. The properties of the note combine the kinds of property with
 * different defaults, so that each rule of comparison has a field to show it.
 */
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { InheritData, StoredObject } from '#lib/documents/config-document';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  SimpleProperty,
} from '#lib/shared/decorators/decorators';
import { AttributeManager } from './attribute-manager';
import { ConfigPiece } from './config-piece';

@DefinitionExtends('ConfigPiece')
class ReplyDefinition extends ConfigPiece {
  @InheritableProperty(null) text!: string | null;

  override get className(): string {
    return 'ReplyDefinition';
  }
}

@DefinitionExtends('ConfigPiece')
class NoteDefinition extends ConfigPiece {
  /**
   * The default null still gives an empty list, since `createDefault` falls back to one for
   * "multi".
   */
  @ConfigPieceProperty('multi', null) replies!: ReplyDefinition[];
  /**
   * A factory runs once for each note that lacks the value, so it needs the registry only then,
   * and notes do not share the child.
   */
  @ConfigPieceProperty('single', () => StaticDecoder.createClass('Reply', { text: 'made' }))
  firstReply!: ReplyDefinition;
  @ConfigPieceProperty('single') lastReply!: ReplyDefinition | null;
  @InheritableProperty(null) text!: unknown;
  /**
   * Registered without a default, unlike `text` with its null: an empty text or list counts as the
   * default there, but not here.
   */
  @InheritableProperty() condition!: unknown;
  @SimpleProperty(0) order!: unknown;
  @SimpleProperty(false) hidden!: unknown;
  @SimpleProperty(true) wrapped!: unknown;
  @SimpleProperty([]) tags!: string[];

  override get className(): string {
    return 'NoteDefinition';
  }
}

/**
 * The fixed id keeps stored forms predictable; a test can override it, as the values are spread
 * after it.
 */
const createNote = (values: StoredObject = {}): NoteDefinition =>
  StaticDecoder.createClass('Note', { id: 'Note-1', ...values });

/** The stored values of a note, without those that every note here has. */
function storeNote(note: NoteDefinition): StoredObject {
  const { object } = AttributeManager.getStorableObject(note);
  // Child pieces are never compared with their default, so the made reply is stored with every
  // note, under a new random id.
  delete object.firstReply;
  return object;
}

beforeEach(() => {
  StaticDecoder.configHelperDeclarations = [
    { name: 'Note', className: 'NoteDefinition', definition: NoteDefinition },
    { name: 'Reply', className: 'ReplyDefinition', definition: ReplyDefinition },
  ];
  // Storing logs each piece that has no id, which the made reply never has.
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
});

// The declarations are static and would otherwise stay registered for later tests.
afterEach(() => {
  StaticDecoder.configHelperDeclarations = [];
  vi.restoreAllMocks();
});

describe('a new piece', () => {
  it('has the default of every value that is missing or null', () => {
    // Only null and missing values give way to the default, so `hidden` and the empty `wrapped`
    // stay as given. The unregistered `extra` is not copied to the piece, yet it appears in the
    // inheritance fields, which list every key handed in.
    const note = createNote({ text: null, order: null, hidden: false, wrapped: '', extra: 1 });
    expect(note).toMatchObject({
      text: null,
      condition: null,
      order: 0,
      hidden: false,
      wrapped: '',
      tags: [],
      replies: [],
      firstReply: { pieceName: 'Reply', text: 'made' },
      lastReply: null,
      isDismissed: false,
      inheritData: {
        origin: '',
        fields: {
          id: false,
          text: false,
          order: false,
          hidden: false,
          wrapped: false,
          extra: false,
        },
      },
    });
    expect(note).not.toHaveProperty('extra');
  });

  it('has no empty places among its child pieces', () => {
    const reply = StaticDecoder.createClass('Reply', { text: 'second' });
    expect(createNote({ replies: [null, reply] as never }).replies).toEqual([reply]);
  });

  it('shares no default list with other pieces', () => {
    // Defaults that are lists are copied for each piece; without the copy, "red" would turn up in
    // the next note.
    createNote().tags.push('red');
    expect(createNote().tags).toEqual([]);
  });
});

describe('a stored piece', () => {
  // Plain values are compared loosely: "0", "" and false all equal the default 0, " " equals
  // false, and 1 equals true, but "true" does not. Empty lists are handled before that, since `[]
  // == 0` is true in JavaScript: they count as the default only where it is null or a list.
  it.each([
    { text: '', left: true },
    { text: [], left: true },
    { text: 0, left: false },
    { text: false, left: false },
    { condition: '', left: false },
    { condition: [], left: false },
    { order: '0', left: true },
    { order: '', left: true },
    { order: false, left: true },
    { order: [], left: false },
    { order: '1', left: false },
    { hidden: '0', left: true },
    { hidden: ' ', left: true },
    { wrapped: 1, left: true },
    { wrapped: 'true', left: false },
    { tags: [], left: true },
    { tags: ['red'], left: false },
  ])('leaves out a value that counts as its default: %o', ({ left, ...values }) => {
    expect(storeNote(createNote(values))).toEqual(
      left ? { id: 'Note-1' } : { ...values, id: 'Note-1' },
    );
  });

  it('names its registry entry and holds its values by kind, then in the order of their declaration', () => {
    const reply = (id: string): ConfigPiece => StaticDecoder.createClass('Reply', { id, text: id });
    const note = createNote({
      text: 'Hello',
      lastReply: reply('c'),
      replies: [reply('b'), reply('a')],
      firstReply: reply('d'),
    });
    const storedReply = (id: string): string =>
      `{"class":"Reply","object":{"text":"${id}","id":"${id}"}}`;
    // Compared as text because `toEqual` ignores the order of keys. Inheritable values come first,
    // then child pieces, then simple values such as `id`. `lastReply` is handed in before
    // `replies` but stored after it, while the list keeps its own order, b before a.
    expect(JSON.stringify(AttributeManager.getStorableObject(note))).toBe(
      `{"class":"Note","object":{"text":"Hello","replies":[${storedReply('b')},${storedReply('a')}],` +
        `"firstReply":${storedReply('d')},"lastReply":${storedReply('c')},"id":"Note-1"}}`,
    );
  });

  // An origin keeps only its mark and its label, if it has one, and loses `origin` and `fields`.
  // Other pieces keep the whole record if `origin` is filled, and otherwise store none.
  it.each<{ inheritData: InheritData; stored: InheritData | undefined }>([
    { inheritData: { origin: '', fields: { text: false } }, stored: undefined },
    { inheritData: { isOrigin: false, origin: null }, stored: undefined },
    { inheritData: { isOrigin: true, fields: {} }, stored: { isOrigin: true } },
    {
      inheritData: { isOrigin: true, originLabel: 'Base', origin: 'Note-2' },
      stored: { isOrigin: true, originLabel: 'Base' },
    },
    {
      inheritData: { isOrigin: false, origin: 'Note-2', fields: { text: true } },
      stored: { isOrigin: false, origin: 'Note-2', fields: { text: true } },
    },
  ])('keeps the inheritance of origins and of pieces with one: %o', ({ inheritData, stored }) => {
    expect(storeNote(createNote({ inheritData })).inheritData).toEqual(stored);
  });

  it('gets a new id each time when the piece has none', () => {
    // The empty id counts as its default null and is left out, so each storing generates one. It
    // goes into the stored form only, which is why the two ids differ and the note's own stays
    // empty.
    const note = createNote({ id: '' });
    const ids = [storeNote(note).id, storeNote(note).id];
    expect(ids).toEqual([
      expect.stringMatching(/^Note-[a-z0-9]+$/),
      expect.stringMatching(/^Note-[a-z0-9]+$/),
    ]);
    expect(ids[0]).not.toBe(ids[1]);
    expect(note.id).toBe('');
  });

  it('keeps what stands in place of a child piece, and says so', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // A plain object has no `className`, so it is handed back unchanged instead of being wrapped
    // in `class` and `object`.
    expect(storeNote(createNote({ lastReply: { text: 'plain' } })).lastReply).toEqual({
      text: 'plain',
    });
    expect(error).toHaveBeenCalledWith('configPiece.className should be defined', {
      text: 'plain',
    });
  });
});
