/*
 * Runs expressions and writes through EvalService, with stubs for the two stores and a translation
 * loader that never answers. Reading tests go through the `evaluate` helper, which takes what a
 * stream emits during the subscription; writing tests wait for the stream of `setValue`. The
 * console is silenced for each test, and its recorded calls show what a failure logs.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateLoader, TranslateService, provideTranslateService } from '@ngx-translate/core';
import { NEVER, firstValueFrom, isObservable, of } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { EvalService } from './eval.service';

const store = { values: new Map<string, unknown>() };
/**
 * Emits 'stored' and not the value, so a test can tell the result of the call from what was
 * written.
 */
const updateStoreService = {
  setData: (key: string, value: unknown) => {
    store.values.set(key, value);
    return of('stored');
  },
};
/** The file with the player's own texts is still on its way. */
const loader = { getTranslation: () => NEVER };

let evalService: EvalService;
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  TestBed.configureTestingModule({
    providers: [
      { provide: AccessStoreService, useValue: {} },
      { provide: UpdateStoreService, useValue: updateStoreService },
      provideTranslateService({ loader: { provide: TranslateLoader, useValue: loader } }),
    ],
  });
  const translateService = TestBed.inject(TranslateService);
  translateService.use('fr');
  // The loader never delivers, so this is the one text that `instant` can find. Any other key
  // comes back as it is, which is why `translate(user.name)` gives 'Ann'.
  translateService.setTranslation('fr', { hello: 'Bonjour' });
  evalService = TestBed.inject(EvalService);
});
afterEach(() => vi.restoreAllMocks());

function evaluate(expression: string, bindings?: object): unknown {
  // Stays in place if nothing is emitted synchronously, so a late value fails the comparison. Of
  // several values the last one is kept: 30 for the stream of 1, 2, 3 times ten.
  let value: unknown = 'no value at once';
  evalService.getValue(expression, bindings).subscribe((result) => (value = result));
  return value;
}

// The expression is put behind `return `, so a leading line break ends the statement there and
// '\n5' gives undefined. The number 5 has no length and is therefore no key for `translate`, which
// gives an empty text.
it.each([
  ['1 + 1', 2],
  ['', ''],
  ['\n5', undefined],
  ['user.name // a remark', 'Ann'],
  ['typeof transferService.readFlowData + [1, 2].map((x) => x * 2)', 'function2,4'],
  ['translate("hello") + translate(user.name)', 'BonjourAnn'],
  ['translate(null) + translate(5)', ''],
  ['__currentLanguage__', 'fr'],
  ['__configVersionId__', 'unknow'],
  ['__internetConnectionType__ >= 0', true],
  ['extraFunctions.extractPictureNameFromThumbName("roof_thumb.png")', 'roof.png'],
  ['typeof StaticDecoder.createClass', 'function'],
  ['rxjs.of(1, 2, 3).pipe(rxjsOperators.map((x) => x * 10))', 30],
  // Only the expression's own names are in sight, and the language is not the strict one.
  ['typeof evalService + typeof this', 'undefinedobject'],
])('%j gives %j', (expression, value) => {
  expect(evaluate(expression, { user: { name: 'Ann' } })).toEqual(value);
});

it('hides its own names behind those of the caller', () => {
  expect(evaluate('transferService', { transferService: 'mine' })).toBe('mine');
  expect(evaluate('typeof transferService')).toBe('object');
});

it('answers a stream as it is, and a promise as a value', () => {
  const stream = of(1);
  expect(evalService.getValue('stream', { stream })).toBe(stream);
  // A promise has no `pipe`, so it is wrapped with `of` and emitted unresolved.
  expect(evaluate('Promise.resolve(1)')).toBeInstanceOf(Promise);
});

// The first row fails to compile, the next two fail while running, and the last two are refused
// for the name of a binding before anything is compiled.
it.each([
  ['1 +', {}],
  ['nobody', {}],
  ['user.name', { user: null }],
  ['1', { 'not a name': 1 }],
  ['b', { 'a, b': 1 }],
])('%j fails with a text, and keeps what was typed out of the log', (expression, bindings) => {
  expect(evaluate(expression, { ...bindings, password: 'hunter2' })).toBe('Error in evaluation');
  expect(evalService.evaluate(expression, { ...bindings, password: 'hunter2' })).toBeNull();

  const logged = JSON.stringify(vi.mocked(console.error).mock.calls);
  expect(logged).toContain(`ERROR IN EVALUATION of ${expression} error : `);
  expect(logged).toContain('password');
  expect(logged).not.toContain('hunter2');
});

it('writes at a path and makes the records on the way', async () => {
  const document = {};
  // `document.site` is made first, since it is missing. The assignment to `name` then runs as the
  // returned expression, so the stream emits 'Lyon'.
  const written = evalService.setValue('document.site.name', 'Lyon', { document });
  expect(await firstValueFrom(written)).toBe('Lyon');
  expect(document).toEqual({ site: { name: 'Lyon' } });
});

it('calls the end of a path with the value', async () => {
  const written = evalService.setValue('updateStoreService.setData("site", _value)', 'Lyon');
  expect(await firstValueFrom(written)).toBe('stored');
  expect(store.values.get('site')).toBe('Lyon');
});

it('fails to write where nothing is', async () => {
  // An unknown name throws at the call itself, before there is a stream; a path without a dot
  // fails only on subscription.
  expect(() => evalService.setValue('nobody.name', 1)).toThrow('nobody is not defined');
  await expect(firstValueFrom(evalService.setValue('document', 1))).rejects.toThrow('dot');
});

it('names the loaded configuration', () => {
  StaticConfig.config.configVersion = { configCommitId: 'abc' } as never;
  expect(evaluate('__configVersionId__')).toBe('abc');
  // The configuration is static and outlives the test, so the commit id must not stay behind for
  // expressions that expect 'unknow'.
  StaticConfig.config = StaticConfig.getBaseEmpty();
  expect(isObservable(evalService.getValue('1'))).toBe(true);
});
