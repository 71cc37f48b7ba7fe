import { Injectable, inject } from '@angular/core';
import {
  EMPTY,
  catchError,
  forkJoin,
  from,
  map,
  mergeMap,
  of,
  share,
  switchMap,
  timer,
  toArray,
} from 'rxjs';
import type { Observable } from 'rxjs';
import type { PageData } from '#lib/config-forms/definitions/context';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_API_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentFilter, StoredDocument } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { ListRowsManagerService } from '#lib/elements/framework/list-rows-manager.service';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { TIMERS } from '#lib/shared/timers';
import { presentValues } from '#lib/shared/utils/current-value';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { findItem } from './choice';
import type { DDDatabaseConfig } from './dd-database-config.definition';
import type { DDStaticOption } from './dd-static-option.definition';
import type { DropdownQuestionDefinition } from './dropdown-question.definition';

/** What the user can choose. */
export interface DropDownItem {
  /** A translation key, or the text itself. */
  display: string;
  value: unknown;
}

/** Narrows the rows of the table by a column, and the fixed items by the text that the user typed. */
export type ItemFilter = DocumentFilter & { filterText?: string };

const DEFAULT_TEXT = 'select.default.value';

/** Stands first in a list and says that nothing is chosen. */
export const EMPTY_ITEM: DropDownItem = { display: DEFAULT_TEXT, value: null };

/** Builds the lists of drop-downs. */
@Injectable({ providedIn: 'root' })
export class DropDownItemService {
  private readonly listRowsManager = inject(ListRowsManagerService);
  private readonly accessStoreService = inject(AccessStoreService);
  private readonly evalService = inject(EvalService);
  private readonly translator = inject(TextTranslatorService);

  /** Those that show together begin together: the page is checked once for all of them. */
  readonly start = timer(TIMERS.dropDownStart).pipe(share());

  /** Emits the items once. What is chosen stays among them, whatever the filters leave. */
  fillItems(
    question: DropdownQuestionDefinition,
    choice: unknown[],
    pageData: PageData,
    filters: ItemFilter[] = [],
  ): Observable<DropDownItem[]> {
    const { options, databaseOptions } = question;
    const text = filters.find(({ filterText }) => filterText)?.filterText;
    if (databaseOptions) {
      return forkJoin([
        this.fillFromDataBase(question, databaseOptions, choice, pageData, filters),
        this.fillFromStaticOptions(options, choice, text),
      ]).pipe(map((lists) => [EMPTY_ITEM, ...keepChosen(lists.flat(), choice)]));
    }
    if (options.length === 0) {
      throw new Error('A dropdown should have options or databaseOptions');
    }
    return this.fillFromStaticOptions(options, choice, text).pipe(
      map((found) => {
        const items = keepChosen(found, choice);
        if (this.isDefaultText(items[0]?.display)) {
          return items;
        }
        // In a filtered list it takes the choice back.
        return [text ? { ...EMPTY_ITEM, value: '' } : EMPTY_ITEM, ...items];
      }),
    );
  }

  private fillFromStaticOptions(
    options: DDStaticOption[],
    choice: unknown[],
    text = '',
  ): Observable<DropDownItem[]> {
    return this.decodeOptions(options).pipe(
      map((items) => {
        const chosen = choice.map((value) => findItem(items, value));
        return items.filter((item) => this.contains(item, text) || chosen.includes(item));
      }),
    );
  }

  private decodeOptions(options: DDStaticOption[]): Observable<DropDownItem[]> {
    return from(withoutDismissed(options)).pipe(
      mergeMap(({ display, value, evalValue }) =>
        (evalValue ? this.getValues(evalValue) : of(value)).pipe(
          map((itemValue) => ({ display: display ?? '', value: itemValue })),
        ),
      ),
      toArray(),
    );
  }

  /** An expression may follow a value for ever: what comes with its first value counts. */
  private getValues(expression: string): Observable<unknown> {
    return (this.evalService.evaluate(expression) ?? EMPTY).pipe(
      presentValues(),
      catchError((error: unknown) => {
        console.error(`An option is left out, since ${expression} failed`, error);
        return EMPTY;
      }),
    );
  }

  private fillFromDataBase(
    question: DropdownQuestionDefinition,
    source: DDDatabaseConfig,
    choice: unknown[],
    pageData: PageData,
    filters: ItemFilter[],
  ): Observable<DropDownItem[]> {
    const column = getValueColumn(source);
    // Nothing belongs to a parent that is not chosen.
    const rows = filters.some(({ value }) => value === null)
      ? of([])
      : this.listRowsManager.getRowsObsForDropDown(
          { databaseOptions: source },
          pageData,
          Number(question.displayLimit),
          [...filters, ...getKeyFilters(source)],
        );
    return rows.pipe(
      map((found) => found.map(({ document }) => document)),
      switchMap((documents) => this.addCurrentValueDoc(documents, choice, source)),
      map((documents) =>
        documents.map((document) => ({
          display: String(document[source.labelField] ?? ''),
          value: document[column],
        })),
      ),
    );
  }

  /** Appends the chosen rows that are not among the documents. */
  private addCurrentValueDoc(
    documents: StoredDocument[],
    choice: unknown[],
    source: DDDatabaseConfig,
  ): Observable<StoredDocument[]> {
    const column = getValueColumn(source);
    const items = documents.map((document) => ({ value: document[column] }));
    const missing = choice.filter((value) => !findItem(items, value));
    if (missing.length === 0) {
      return of(documents);
    }
    // Several rows may hold the same value of a column of the project's own.
    const reads = missing.map((value) =>
      this.accessStoreService.getDocumentsOrFail(
        source.database,
        [{ key: column, value }],
        [],
        {},
        false,
        1,
      ),
    );
    return forkJoin(reads).pipe(map((found) => [...documents, ...found.flat()]));
  }

  private contains({ display }: DropDownItem, text: string): boolean {
    const wanted = toPlainLetters(text);
    return [display, this.translator.translate(display)].some((each) =>
      toPlainLetters(each).includes(wanted),
    );
  }

  private isDefaultText(display?: string): boolean {
    return display === DEFAULT_TEXT || display === this.translator.translate(DEFAULT_TEXT);
  }
}

/** A choice whose item is gone still counts as an answer, so it is shown as it is stored. */
function keepChosen(items: DropDownItem[], choice: unknown[]): DropDownItem[] {
  const gone = choice.filter((value) => !findItem(items, value));
  return [...items, ...gone.map((value) => ({ display: String(value), value }))];
}

function toPlainLetters(text: string): string {
  return text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
}

/** The column that holds the values of the items. */
export function getValueColumn({
  database,
  valueFieldType,
  valueFieldCustom,
}: DDDatabaseConfig): string {
  switch (valueFieldType) {
    case 'APIKey':
      return StaticConfig.getUniqKey(database);
    case 'LocalKey':
      return 'xxx_id';
    case 'Custom':
      return valueFieldCustom ?? '';
    default:
      throw new Error(`Unknow valueFieldType ${valueFieldType as string}`);
  }
}

/** Rows that were never sent have no key by which they could be chosen. */
function getKeyFilters({ database, valueFieldType }: DDDatabaseConfig): DocumentFilter[] {
  if (valueFieldType !== 'APIKey') {
    return [];
  }
  const column = `${database}.${StaticConfig.getUniqKey(database)}`;
  return [{ evalKeyWithoutDocument: `(${column} <> ${DEFAULT_API_KEY_VALUE})`, value: 1 }];
}
