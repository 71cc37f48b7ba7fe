/*
 * Checks which document BaseDocManagerService emits for new, edited, duplicated and resumed forms.
 * Each case builds a form from small question pieces, subscribes through the build helper and
 * compares what was collected in the shared list of emitted documents. Everything runs
 * synchronously except the case with hooks, which needs fake timers.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import * as rxjs from 'rxjs';
import type { EntryData } from '#lib/config-forms/definitions/context';
import type { SetValueHook } from '#lib/config-forms/definitions/question-definition-abstract';
import type { DocumentRecord } from '#lib/documents/document-types';
import { Collection } from '#lib/elements/collection-question/collection.definition';
import { GroupContainer } from '#lib/elements/group-container/group-container.definition';
import { createPiece } from '#lib/elements/framework/question/testing/create-piece';
import { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';
import { BaseDocManagerService } from './base-doc-manager.service';
import { Form } from './form.definition';

/**
 * The hook is assigned after the piece is created. With false the service passes the question over
 * when it lets questions complete the document.
 */
const question = (key: string, defaultValue?: string, setValue: SetValueHook | false = false) =>
  Object.assign(createPiece(TextboxQuestion, { key, defaultValue }), { setValue });
const collection = (key: string, defaultValue?: string) =>
  createPiece(Collection, { key, defaultValue });
const group = (...elements: TextboxQuestion[]) => createPiece(GroupContainer, { elements });

describe('the document that a form opens with', () => {
  let emitted: DocumentRecord[];

  beforeEach(() => {
    // The service logs expressions that fail, and some of the cases below fail on purpose.
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    TestBed.configureTestingModule({
      providers: [BaseDocManagerService, provideTranslateService()],
    });
  });

  // Returns the first document only if it was emitted during the subscription. With a hook that
  // waits, the result is undefined, and the test has to look at the emitted list after the timers
  // have run.
  const build = (entryData: EntryData, ...elements: object[]) => {
    emitted = [];
    TestBed.inject(BaseDocManagerService)
      .getBaseDocument(createPiece(Form, { elements }), {
        currentRoute: 'visit',
        entryData,
        flowData: {},
      })
      .subscribe((document) => emitted.push(document));
    return emitted[0];
  };

  // A falsy result such as 0 ends as an empty text. Of a stream only the first value counts, so
  // one that never completes still gives a default, while an empty or failing one counts as no
  // value.
  it.each([
    { expression: '"text"', value: 'text' },
    { expression: 'pageData.currentRoute', value: 'visit' },
    { expression: '0', value: '' },
    { expression: 'missing.member', value: '' },
    { expression: 'rxjs.of("first", "second")', value: 'first' },
    { expression: 'rxjs.concat(rxjs.of("first"), rxjs.NEVER)', value: 'first' },
    { expression: 'rxjs.EMPTY', value: '' },
    { expression: 'rxjs.throwError(() => new Error())', value: '' },
  ])('takes $expression as the default "$value"', ({ expression, value }) => {
    const document = build({ formData: { formType: 'new' } }, question('a', expression));
    expect(document).toEqual({ a: value });
    expect(emitted).toHaveLength(1);
  });

  it('has lists for collections and nothing for questions without default', () => {
    // Defaults are given only to the form's own elements, so b inside the group gets none. A
    // collection always needs a list: c has no default and d evaluates to null, yet both end as
    // [].
    const document = build(
      { formData: { formType: 'new' } },
      question('a'),
      group(question('b', '"not the form\'s own"')),
      collection('c'),
      collection('d', 'null'),
      collection('e', '[{ t: 1 }]'),
    );
    expect(document).toEqual({ c: [], d: [], e: [{ t: 1 }] });
  });

  it('keeps what is stored, zero and false too, and completes the rest in turn', () => {
    const stored = { zero: 0, no: false, text: 'stored', list: [1], empty: '', none: null };
    const steps: string[] = [];
    // The hook writes only when its timer fires, so the order of the steps shows that the second
    // hook is not started before the first has finished.
    const hook =
      (name: string): SetValueHook =>
      (document, key) =>
        rxjs.timer(0).pipe(
          rxjs.tap(() => {
            steps.push(name);
            document[key] = `${name} after ${String(document['empty'])}`;
          }),
        );
    vi.useFakeTimers();
    build(
      { formData: { formType: 'edit', baseDocument: stored } },
      ...Object.keys(stored).map((key) => question(key, `"default ${key}"`)),
      question('hooked', undefined, hook('one')),
      group(question('nested', undefined, hook('two'))),
    );
    vi.advanceTimersByTime(10);
    vi.useRealTimers();
    // Only undefined, null and the empty text count as missing, so 0 and false survive. Both hooks
    // already see "default empty", because the defaults are filled in before the hooks run.
    expect(emitted).toEqual([
      {
        zero: 0,
        no: false,
        text: 'stored',
        list: [1],
        empty: 'default empty',
        none: 'default none',
        hooked: 'one after default empty',
        nested: 'two after default empty',
      },
    ]);
    expect(steps).toEqual(['one', 'two']);
    // The service fills a deep clone, so the caller's document stays as it was.
    expect(stored.empty).toBe('');
  });

  it('takes over a stored document to duplicate without default values', () => {
    // Only an edited document gets defaults, so the empty text of a duplicate stays. Without
    // xxx_table the document is not read again from storage either.
    const formData = { formType: 'duplicate', baseDocument: { a: '', xxx_id: 7 } } as const;
    expect(build({ formData }, question('a', '"default"'))).toEqual({ a: '', xxx_id: 7 });
  });

  it('reads a key with dots as a path into the document', () => {
    const baseDocument = { client: { name: 'Bakery' } };
    // The whole key is evaluated as an expression on the document, and the result is stored under
    // that same key. There is no site to read a name from, so the second key is not added at all.
    const elements = [question('document.client.name'), question('document.site.name')];
    expect(build({ formData: { formType: 'edit', baseDocument } }, ...elements)).toEqual({
      ...baseDocument,
      'document.client.name': 'Bakery',
    });
  });

  it('goes on with a value in progress before all else', () => {
    const formData = { formType: 'new', inProgressFormValue: { a: 'typed' } } as const;
    // Without a stored document the typed values are handed on as the very same object, and b gets
    // no default. With one, the typed values are laid over a copy of it.
    expect(build({ formData }, question('b', '"default"'))).toBe(formData.inProgressFormValue);
    const baseDocument = { a: 'stored', xxx_id: 7 };
    expect(build({ formData: { ...formData, baseDocument } })).toEqual({ a: 'typed', xxx_id: 7 });
  });

  it('takes the scanned text into the barcode question that asked for it', () => {
    // The service recognises a barcode question by its className alone, so a text box with that
    // name is enough here.
    class BarcodeQuestion extends TextboxQuestion {
      override get className(): string {
        return 'BarcodeQuestionDefinition';
      }
    }
    const formData = {
      formType: 'new',
      inProgressFormValue: { code: 'old' },
      formFieldKeyToUpdate: 'code',
    } as const;
    const barcode = createPiece(BarcodeQuestion, { key: 'code' });
    barcode.key = 'code';
    const barcodeData = { text: '4006381', format: 'EAN_13' };
    expect(build({ formData, barcodeData }, barcode)).toEqual({ code: '4006381' });
    // The document is the inProgressFormValue object itself, into which the build before has
    // already written the text. A question of another class leaves it unchanged.
    expect(build({ formData, barcodeData }, question('code'))).toEqual({ code: '4006381' });
  });

  it.each(['edit', 'duplicate'] as const)('fails to %s without a document', (formType) => {
    // The error is thrown while the observable is being built, not emitted by it, so the call
    // itself has to be wrapped.
    expect(() => build({ formData: { formType } })).toThrow(
      `a form EntryData with type ${formType} has to contain a baseDocument field`,
    );
  });
});
