/*
 * Applies `ManageData` pieces to a small scope with the real expression service and looks at the
 * scope afterwards. Three outcomes are told apart: the value is written, the scope stays as it was
 * although the report says success, or the stream fails.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { ManageData } from './manage-data.definition';

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The expressions in these tests read only the scope, so empty objects will do for the two
  // stores.
  TestBed.configureTestingModule({
    providers: [
      { provide: AccessStoreService, useValue: {} },
      { provide: UpdateStoreService, useValue: {} },
      { provide: TranslateService, useValue: { getCurrentLang: () => 'en' } },
    ],
  });
  // The piece is made with `new` and asks for its service by name, so the service has to be
  // registered under that name first.
  StaticServiceAccessor.setService('evalService', TestBed.inject(EvalService));
});
afterEach(() => {
  vi.restoreAllMocks();
  StaticServiceAccessor.instanciatedServices.clear();
});

/**
 * Returns the scope itself, which the piece changes in place. `firstValueFrom` also rejects if the
 * piece completes without a report.
 */
async function apply(settings: Partial<ManageData>): Promise<object> {
  const piece = Object.assign(new ManageData(), settings);
  const scope = { document: { status: 'old', count: 2 }, context: { formData: {} } };
  const report = await firstValueFrom(piece.manageData(scope));
  expect(report).toMatchObject({ action: piece, result: 'success' });
  return scope;
}

const evalKey = 'document.status';
// `evalValue` wins over `value`: 'document.count * 2' with a count of 2 writes 4, not 'new'. The
// text '0' is a string with a character in it, hence truthy, and is written. A condition that
// cannot be evaluated counts as false, so the old status stays and the report is still a success.
it.each([
  [{ evalKey, value: 'new' }, { document: { status: 'new' } }],
  [{ evalKey, value: '0' }, { document: { status: '0' } }],
  [{ evalKey, value: 'new', evalValue: 'document.count * 2' }, { document: { status: 4 } }],
  [
    { evalKey: 'context.formData.extra.note', value: 'x' },
    { context: { formData: { extra: { note: 'x' } } } },
  ],
  [{ evalKey, value: 'new', condition: 'document.count > 1' }, { document: { status: 'new' } }],
  [{ evalKey, value: 'new', condition: '""' }, { document: { status: 'old' } }],
  [{ evalKey, value: 'new', condition: 'nobody' }, { document: { status: 'old' } }],
  // The text of a failure must not end up in a document.
  [{ evalKey, evalValue: 'nobody' }, { document: { status: 'old' } }],
])('%j leaves %j', async (settings, scope) => {
  expect(await apply(settings)).toMatchObject(scope);
});

// In turn: nothing to write, no path to write to, and a path whose first name is not in the scope.
// The missing value throws inside `concatMap`, which turns the exception into an error of the
// stream, so the promise rejects instead of the call throwing.
it.each([
  [{ evalKey }, 'No value'],
  [{ value: 'new' }, 'dot'],
  [{ evalKey: 'nobody.status', value: 'new' }, 'nobody is not defined'],
])('%j fails', async (settings, message) => {
  await expect(apply(settings)).rejects.toThrow(message);
});
