/*
 * Runs actions whose expressions read the store, whose streams never end by themselves. The
 * actions must still finish with the value of the moment, while a subscription made inside an
 * expression must go on.
 */
import { TestBed } from '@angular/core/testing';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { execute, useActions } from './testing/test-actions';

useActions();

let store: UpdateStoreService;
beforeEach(() => {
  StaticConfig.config.code = 'rounds';
  store = TestBed.inject(UpdateStoreService);
  store.setData('town', 'Lyon');
});

const town = "accessStoreService.getData('town')";

it.each([
  { name: 'AddStoreData', values: { key: 'copy', evalValue: town } },
  { name: 'ExecuteExpression', values: { expression: town } },
  { name: 'GenerateDynamicData', values: { evalValue: town } },
  { name: 'DisplayToast', values: { evalText: town } },
  {
    name: 'ExecuteExpression',
    values: { expression: `rxjs.combineLatest([${town}, accessStoreService.getSha256('town')])` },
  },
])('$name ends with what the store holds now: $values', ({ name, values }) => {
  vi.useFakeTimers();
  const outcome = execute(name, values);
  vi.runAllTimers();
  // A later change must not add a second report: toMatchObject compares the length of the list
  // too.
  store.setData('town', 'Nice');
  vi.runAllTimers();
  expect(outcome).toMatchObject({ isFinished: true, reports: [{ result: 'success' }] });
});

it('leaves alone who follows a value within the expression', () => {
  const towns: string[] = [];
  // This subscribes while the expression is still being evaluated, when readStoreOnce passes on
  // the whole stream instead of its first value.
  const expression = `${town}.subscribe((value) => mediaData.push(value))`;
  execute('ExecuteExpression', { expression }, { mediaData: towns });
  store.setData('town', 'Nice');
  expect(towns).toEqual(['Lyon', 'Nice']);
});
