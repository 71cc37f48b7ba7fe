import { Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { parseJson } from '#lib/shared/utils/parse-json';
import { isStructured } from './table-columns';

/** Turns the flat rows of a select into documents, with related documents nested in them. */
@Injectable({ providedIn: 'root' })
export class SQLResultsConverterService {
  /** Converts the rows in place. When a value can't be converted, it fails after all others are. */
  transformRows<Row extends DocumentRecord>(rows: Row[]): Row[] {
    forEvery(rows, (row) => this.transformRow(row));
    return rows;
  }

  transformRow(row: DocumentRecord): void {
    const related = new Set<DocumentRecord>();
    const steps = [
      () => parseStructuredValues(row),
      () => nestRelatedColumns(row, related),
      () => forEvery(related, (document) => this.transformRow(document)),
    ];
    forEvery(steps, (step) => step());
  }
}

function getFields({ xxx_table }: DocumentRecord): TableField[] {
  return StaticConfig.databaseManager.tables[xxx_table as string]?.fields ?? [];
}

function parseStructuredValues(row: DocumentRecord): void {
  forEvery(getFields(row).filter(isStructured), ({ name }) => {
    const value = row[name];
    if (value && typeof value === 'string') {
      row[name] = parseJson(value);
    }
  });
}

/** Moves a column such as "customer__name" to the member "name" of the record "customer", one of the related ones. */
function nestRelatedColumns(row: DocumentRecord, related: Set<DocumentRecord>): void {
  // A field may have such a name itself.
  const ownColumns = getFields(row).filter(({ name }) => name.includes('__'));
  let takenName: string | undefined;
  for (const key of Object.keys(row)) {
    const end = key.indexOf('__');
    if (end < 0 || ownColumns.some(({ name }) => name === key)) {
      continue;
    }
    const name = key.slice(0, end);
    row[name] ||= {};
    if (typeof row[name] !== 'object') {
      takenName = name;
      continue;
    }
    const record = row[name] as DocumentRecord;
    record[key.slice(end + 2)] = row[key];
    delete row[key];
    related.add(record);
  }
  if (takenName) {
    throw new TypeError(`A related document is called "${takenName}", as a column is already`);
  }
}

/** Does the work for every item, and only then fails with the first failure. */
function forEvery<Item>(items: Iterable<Item>, work: (item: Item) => void): void {
  const failures: unknown[] = [];
  for (const item of items) {
    try {
      work(item);
    } catch (error) {
      failures.push(error);
    }
  }
  if (failures.length > 0) {
    throw failures[0];
  }
}
