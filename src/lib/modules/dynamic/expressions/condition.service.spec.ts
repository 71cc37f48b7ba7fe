/*
 * Runs conditions through ConditionService and the real evaluation of expressions, with a stub in
 * place of the document store. The first table covers single comparisons, from value source to
 * verdict; the second covers how several verdicts are joined under a mode.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom, of } from 'rxjs';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { ConditionService } from './condition.service';
import type { Condition, ValueSource } from './condition.service';

const fixed = (value: unknown): ValueSource => ({ type: 'simple_value', value });
const evaluated = (value: string, lookup = {}): ValueSource => ({
  type: 'eval_value',
  value,
  ...lookup,
});
/**
 * No known type, so `affectValue` has to pass over it to the source behind it.
 */
const stranger = { type: 'colour', value: 1 } as never;

let service: ConditionService;
beforeEach(() => {
  // Only the number 7 finds a document; the text '7' would give null.
  const getDocument = (table: string, [{ value }]: { value: unknown }[]) =>
    of(value === 7 ? { name: `${table} 7` } : null);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: AccessStoreService, useValue: { getDocument } },
    ],
  });
  service = TestBed.inject(ConditionService);
});

const check = (conditions: Condition | Condition[], mode?: string) =>
  firstValueFrom(service.checkCondition(conditions, { documentId: 7, size: 10 }, mode));

// Fixed values stay text, evaluated ones get their JavaScript type: '10' < '9' holds as text, but
// the number 10 against '9' is compared as numbers and fails. The fixed texts 'null' and
// 'undefined' both become undefined, which is not strictly equal to an evaluated null.
it.each([
  [fixed('5'), '==', evaluated('5'), false],
  [fixed('true'), '===', evaluated('true'), true],
  [fixed('null'), '==', fixed('undefined'), true],
  [fixed('null'), '==', evaluated('null'), false],
  [fixed('null'), '!=', evaluated('null'), true],
  [fixed('10'), '<', fixed('9'), true],
  [evaluated('10'), '<', fixed('9'), false],
  [fixed('undefined'), '<=', fixed('9'), false],
  [fixed('x'), '>', evaluated('1'), false],
  [fixed('a'), 'like', fixed('a'), false],
  [evaluated('pageData.size'), '>=', evaluated('10'), true],
  [
    evaluated('7', { thenSearchDatabase: 'pump', thenFindField: 'entity.name' }),
    '==',
    fixed('pump 7'),
    true,
  ],
  [{ type: 'entity_field', value: 'entity.size' }, '==', evaluated('10'), true],
  [{ type: 'entity_field', value: 'entity.name', database: 'visit' }, '==', fixed('visit 7'), true],
] as [ValueSource, string, ValueSource, boolean][])(
  '%j %s %j is %s',
  async (elementA, test, elementB, holds) => {
    expect(await check({ test, elementA: [stranger, elementA], elementB: [elementB] })).toBe(holds);
  },
);

// Without conditions the seed of `reduce` answers: false for 'or', true otherwise. A missing mode
// works like 'and', so 'a', 'b' fails at 'b'.
it.each([
  { values: [], mode: 'or', holds: false },
  { values: [], mode: 'and', holds: true },
  { values: ['a', 'b'], mode: 'or', holds: true },
  { values: ['a', 'b'], mode: undefined, holds: false },
  { values: ['a', 'a'], mode: 'and', holds: true },
  { values: ['b', 'b'], mode: 'or', holds: false },
])('conditions on $values in the mode $mode hold: $holds', async ({ values, mode, holds }) => {
  const conditions = values.map((value) => ({
    test: '==',
    elementA: [fixed(value)],
    elementB: [fixed('a')],
  }));
  expect(await check(conditions, mode)).toBe(holds);
});
