/*
 * Checks which columns a form's answers can go to and when a designer is warned that an answer
 * would be lost. Before each test, a form with a question, a collection and a submit button is
 * stored on the page home, next to a table visit with three columns. The button's action stores
 * into visit, so that table decides the outcome. The expectations look for fragments of the French
 * warnings, not whole sentences.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { ActionModule } from '#lib/base/action.module';
import { DynamicModule } from '#lib/base/dynamic.module';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/model/state/static-online-config';
import {
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { TableField } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { findAnswerColumns, warnOfLostAnswer, warnOfLostAnswers } from './kept-answers';

useTestPlatform();

beforeEach(() => {
  TestBed.configureTestingModule({ imports: [ActionModule, DynamicModule] });
  TestBed.inject(DynamicModule);
  // The database has to match the table name that useColumns stores, or the form would have no
  // columns to compare with.
  const actions = [storedPiece('SubmitForm', 's', { type: 'storeDB', database: 'visit' })];
  const actionList = storedPiece('ActionList', 'l', { actions });
  // No column is called name, yet this question must not be reported: its answer is part of what
  // the collection around it stores.
  const inCollection = storedPiece('TextboxQuestion', 'inner', { key: 'name' });
  const button = storedPiece('SubmitButton', 'b', { actionList });
  const elements = [
    storedPiece('TextboxQuestion', 'asked', { key: 'duration' }),
    storedPiece('Collection', 'parts', { key: 'work', elements: [inCollection] }),
    button,
  ];
  useConfiguration([storedPage('home', { elements: [storedPiece('Form', 'f', { elements })] })]);
  useColumns([
    { name: 'work', type: 'TEXT' },
    { name: 'details', type: 'JSON' },
    { name: 'customer', type: 'RELATION' },
  ]);
  StaticConfig.currentState = new BehaviorSubject({ currentRoute: 'home' } as CurrentState);
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({ raw: button });
});

/** Stores settings with these columns, as the designer does. */
function useColumns(fields: TableField[]): void {
  // Each call stores a new object. The lookup in known-names compares the settings by identity and
  // rebuilds its tables only when it meets another object.
  const object = { tables: { visit: { name: 'visit', fields } } };
  StaticConfig.globalConfigRaw.object.databaseManager = { class: 'DatabaseManager', object };
}

// A RELATION field gives two columns, so the three fields yield four names.
it('offers the columns of the table in which the form is stored', () => {
  expect(findAnswerColumns({ id: 'asked', key: '' })).toEqual([
    'work',
    'details',
    'customer',
    'customer_localDB',
  ]);
});

// A missing column names the table and a null key asks for one. The collection needs a JSON
// column: work is TEXT and warns, details is JSON and doesn't.
it.each([
  { id: 'asked', key: 'work', warning: undefined },
  { id: 'asked', key: 'customer_localDB', warning: undefined },
  { id: 'asked', key: 'duration', warning: 'visit' },
  { id: 'asked', key: null, warning: 'clé' },
  { id: 'inner', key: 'anything', warning: undefined },
  { id: 'parts', key: 'work', className: 'Collection', warning: 'JSON' },
  { id: 'parts', key: 'details', className: 'Collection', warning: undefined },
])('warns of an answer to $id under "$key": $warning', ({ warning, ...question }) => {
  // Without an expected warning the && passes undefined on, so the test then demands that nothing
  // is returned.
  const text = warnOfLostAnswer(question);
  expect(text).toEqual(warning && expect.stringContaining(warning));
});

it('counts a column that was made since the simulator was launched', () => {
  const question = { id: 'asked', key: 'duration' };
  expect(warnOfLostAnswer(question)).toContain('visit');
  useColumns([{ name: 'duration', type: 'TEXT' }]);
  expect(warnOfLostAnswer(question)).toBeUndefined();
});

// Only duration stands between the colon and the full stop, as work has a column. An unknown table
// or a storeLocal action gives no warning.
it.each([
  { type: 'storeDB', database: 'visit', warning: expect.stringMatching(/: duration\./) as unknown },
  { type: 'storeDB', database: 'nowhere', warning: undefined },
  { type: 'storeLocal', database: 'visit', warning: undefined },
] as const)('warns of what "$type" in $database loses', ({ type, database, warning }) => {
  expect(warnOfLostAnswers({ type, database })).toEqual(warning);
});
