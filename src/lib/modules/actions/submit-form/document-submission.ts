import { catchError, concatMap, defer, map, of, take, tap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ManageData } from '#lib/actions/helpers/manage-data/manage-data.definition';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { Context, FormData } from '#lib/config-forms/definitions/context';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord, StoredDocument, WriteResult } from '#lib/documents/document-types';
import { warnDesigner } from '#lib/shared/log/warn-designer';
import { inTurn } from '#lib/shared/utils/in-turn';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { getColumns, getFields, getLocalLink } from '#lib/storage/database/table-columns';
import { findRow } from '#lib/storage/store/find-row';
import { getKnownDocument, rememberDocument, saysTheSame } from '#lib/storage/store/known-document';
import { reloadDocument } from '#lib/storage/store/reload-document';
import type { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { platform } from '#platform';
import { FailedWrite } from './failed-write';
import { MediaSubmission } from './media-submission';
import { goOnWithOneDocument } from './one-document';

const LOCAL_LINK = getLocalLink('');

/** What a form has submitted last, by the document that it works on. Of captures, `KnownDocument` knows only the place. */
const submittedValues = new WeakMap<DocumentRecord, Record<string, unknown>>();

/** What the action that submits says about it. */
interface SubmissionSettings extends ConfigPiece {
  readonly addDataToForm: ManageData[];
  readonly unfinishedRows: WeakMap<object, StoredDocument>;
}

/** One submission of a form into a table of the local database. */
export class DocumentSubmission {
  private readonly updateStoreService: UpdateStoreService;
  private readonly formValue: Record<string, unknown>;
  private media: MediaSubmission;

  constructor(
    private readonly action: SubmissionSettings,
    private readonly context: Context,
    private readonly formData: FormData,
    private readonly table: string,
  ) {
    this.updateStoreService = action.getService('updateStoreService');
    this.formValue = formData.inProgressFormValue;
    this.media = new MediaSubmission(table);
  }

  /** Emits the values of a form for the key-value store, where these ones name files that stay. */
  static keepCaptures(
    values: Record<string, unknown>,
    keys: string[],
  ): Observable<Record<string, unknown>> {
    // The same captures get no second file when the form is submitted again.
    const media = new MediaSubmission('', {
      document: values,
      opened: {},
      row: { xxx_table: 'store' },
    });
    const kept = { ...values };
    return inTurn(kept, keys, (key) =>
      media.store(key, values[key], null).pipe(tap((value) => (kept[key] = value))),
    ).pipe(
      catchError((error: unknown) => media.undo().pipe(concatMap(() => throwError(() => error)))),
    );
  }

  /** Emits the document as it is stored now. Fails with a `FailedWrite` when the database refuses it. */
  save(): Observable<StoredDocument> {
    return defer(() => this.write()).pipe(
      catchError((error: unknown) =>
        this.media.undo().pipe(concatMap(() => throwError(() => error))),
      ),
      concatMap((document) =>
        this.media.finish(document, this.formValue).pipe(map(() => document)),
      ),
      tap(() => platform.askForLastingStorage()),
    );
  }

  private write(): Observable<StoredDocument> {
    const { formType, baseDocument } = this.formData;
    switch (formType) {
      case 'new':
      case 'duplicate':
        return goOnWithOneDocument(baseDocument, this.table, {
          create: (announce) =>
            formType === 'new' ? this.createNew(announce) : this.duplicate().pipe(tap(announce)),
          update: (document) => this.update(document),
        });
      case 'edit':
        return this.update(baseDocument as StoredDocument);
      default:
        throw new Error(`A form cannot have the type "${formType as string}"`);
    }
  }

  /** Tells of the row as soon as it is there. */
  private createNew(announce: (row: StoredDocument) => void): Observable<StoredDocument> {
    const pieces = this.getAdditionalPieces('create');
    return this.integrateFormInDocument<DocumentRecord>({}).pipe(
      concatMap((document) =>
        pieces.length > 0
          ? this.createInSteps(document, pieces, announce)
          : toDocument(this.updateStoreService.createDocument(this.table, document)),
      ),
      tap((document) => this.remember(document, document)),
      tap(announce),
    );
  }

  /** Creates the row first: the values to add may depend on its local id, and on how many there are. */
  private createInSteps(
    document: DocumentRecord,
    pieces: ManageData[],
    announce: (row: StoredDocument) => void,
  ): Observable<StoredDocument> {
    const origin = this.formData.baseDocument ?? this.formData;
    const { unfinishedRows } = this.action;
    return this.createRow(document, unfinishedRows.get(origin)).pipe(
      tap((row) => {
        unfinishedRows.set(origin, row);
        this.remember(row, row);
        announce(row);
      }),
      concatMap((row) =>
        this.manageAdditionalData(structuredClone(row), pieces).pipe(
          concatMap((completed) => this.change(row, completed)),
        ),
      ),
      tap(() => unfinishedRows.delete(origin)),
    );
  }

  /** Goes on with the row that an earlier try left behind, lest each try make another one. */
  private createRow(
    document: DocumentRecord,
    unfinished: StoredDocument | undefined,
  ): Observable<StoredDocument> {
    const isSameTable = unfinished?.xxx_table === this.table;
    return (isSameTable ? findRow(this.table, unfinished.xxx_id) : of(null)).pipe(
      concatMap((row) =>
        toDocument(
          this.updateStoreService.createUnfinishedDocument(this.table, { ...row, ...document }),
        ),
      ),
    );
  }

  /** An action, another form or the back end may have changed the document while the form was open. */
  private update(baseDocument: StoredDocument): Observable<StoredDocument> {
    const { shown, stored = { ...baseDocument } } = getKnownDocument(baseDocument) ?? {};
    return reloadDocument(baseDocument).pipe(
      concatMap((reloaded) => {
        if (!reloaded) {
          const { xxx_table, xxx_id } = baseDocument;
          throw new Error(`The document ${xxx_id} of ${xxx_table} is not there any more`);
        }
        this.media = new MediaSubmission(this.table, {
          document: baseDocument,
          opened: stored,
          row: reloaded.row,
        });
        const submitted = submittedValues.get(baseDocument);
        return this.integrateFormInDocument(reloaded.document, shown, submitted).pipe(
          concatMap((document) =>
            this.manageAdditionalData(document, this.getAdditionalPieces('update')),
          ),
          concatMap((document) =>
            this.isLookedAt(reloaded.row, document)
              ? of(reloaded.row)
              : this.change(reloaded.row, document),
          ),
          map((stored) => {
            replaceContent(baseDocument, { ...reloaded.document, ...stored });
            this.remember(baseDocument, stored);
            return baseDocument;
          }),
        );
      }),
    );
  }

  private duplicate(): Observable<StoredDocument> {
    const { baseDocument } = this.formData;
    return this.integrateFormInDocument(structuredClone(baseDocument)).pipe(
      tap((document) => {
        delete document.xxx_id;
        delete document[StaticConfig.getUniqKey(document.xxx_table as string)];
      }),
      concatMap((document) =>
        this.manageAdditionalData(document, this.getAdditionalPieces('create')),
      ),
      concatMap((document) => this.media.copyKeptFiles(document).pipe(map(() => document))),
      concatMap((document) =>
        toDocument(this.updateStoreService.createDocument(this.table, document)).pipe(
          tap(() => replaceContent(baseDocument, document)),
        ),
      ),
    );
  }

  private change(before: StoredDocument, document: StoredDocument): Observable<StoredDocument> {
    return toDocument(this.updateStoreService.changeDocument(before, document));
  }

  /** A form that saves by itself does so when it opens, too. Nobody has changed the document then. */
  private isLookedAt(row: StoredDocument, document: StoredDocument): boolean {
    const columns = getColumns(getFields(row.xxx_table));
    return (
      this.context.OriginElement === 'Form' &&
      columns.every(
        (column) => column === 'xxx_last_update' || saysTheSame(row[column], document[column]),
      )
    );
  }

  /** The next submission of the same form writes what the user changed after this one. */
  private remember(document: StoredDocument, stored: StoredDocument): void {
    rememberDocument(document, { stored, shown: { ...stored, ...this.formValue } });
    submittedValues.set(document, this.formValue);
  }

  /** Takes over the values of the form, but those that it still shows as they were. */
  private integrateFormInDocument<Document extends DocumentRecord>(
    document: Document,
    shown: DocumentRecord = {},
    submitted: Record<string, unknown> = {},
  ): Observable<Document> {
    Object.assign(document, { xxx_last_update: Math.round(Date.now() / 1000) });
    const isUnchanged = (key: string, value: unknown) =>
      key in shown &&
      (saysTheSame(shown[key], value) || (Array.isArray(value) && submitted[key] === value));
    const keys = Object.keys(this.formValue).filter(
      (key) => key !== 'undefined' && !isUnchanged(key, this.formValue[key]),
    );
    this.warnOfLostValues(keys);
    return inTurn(document, keys, (key) => this.manageRegularField(document, key));
  }

  private warnOfLostValues(keys: string[]): void {
    const { formId, baseDocument, formType } = this.formData;
    const table = formType === 'edit' ? String(baseDocument.xxx_table) : this.table;
    const isKnown = table in StaticConfig.databaseManager.tables;
    const columns = isKnown ? getColumns(getFields(table)) : keys;
    for (const key of keys) {
      if (!columns.includes(key) && this.formValue[key]) {
        warnDesigner(
          `What is typed into "${key}" of ${formId} is lost: ${table} has no such column`,
        );
      }
    }
  }

  private manageRegularField(document: DocumentRecord, key: string): Observable<unknown> {
    const value = this.formValue[key];
    return key.includes(LOCAL_LINK)
      ? this.linkDocument(document, key.slice(0, -LOCAL_LINK.length), value)
      : this.media.store(key, value, document[key]).pipe(tap((stored) => (document[key] = stored)));
  }

  /** Links to the related document by its key on the back end or, while it has none, by its local id. */
  private linkDocument(
    document: DocumentRecord,
    field: string,
    localId: unknown,
  ): Observable<unknown> {
    const relation = StaticConfig.getRelations(this.table).find(({ name }) => name === field);
    if (!relation?.relation) {
      throw new Error(`"${field}" is not a relation field of ${this.table}`);
    }
    const { dbName } = relation.relation;
    const isUntouched =
      document[field] !== undefined &&
      localId === this.formData.baseDocument?.[getLocalLink(field)];
    return findRow(dbName, localId).pipe(
      tap((related) => {
        // The row may be gone, or never have come to this device.
        if (!related && isUntouched) {
          return;
        }
        const key = related ? getBackEndKey(field, dbName, related) : DEFAULT_API_KEY_VALUE;
        const isKnown = Number(key) > 0;
        document[field] = isKnown ? key : DEFAULT_API_KEY_VALUE;
        document[getLocalLink(field)] = related && !isKnown ? localId : DEFAULT_LOCAL_KEY_VALUE;
      }),
    );
  }

  private getAdditionalPieces(mode: 'create' | 'update'): ManageData[] {
    return withoutDismissed(this.action.addDataToForm).filter(
      ({ doOnUpdate }) => mode === 'create' || doOnUpdate,
    );
  }

  /** Lets the configured pieces write into the document. */
  private manageAdditionalData<Document extends DocumentRecord>(
    document: Document,
    pieces: ManageData[],
  ): Observable<Document> {
    const before = { ...document };
    // An expression may follow a value for ever: the first one counts.
    return inTurn(document, pieces, (piece) =>
      piece.manageData({ document, context: this.context }).pipe(take(1)),
    ).pipe(concatMap(() => this.linkWrittenRows(document, before)));
  }

  /** A local id that a piece has written links like one that was chosen in the form. */
  private linkWrittenRows<Document extends DocumentRecord>(
    document: Document,
    before: DocumentRecord,
  ): Observable<Document> {
    const links = Object.keys(document).filter(
      (key) =>
        key.endsWith(LOCAL_LINK) && Number(document[key]) > 0 && document[key] !== before[key],
    );
    // Not every key can be linked to. Then the local id does, on this device.
    return inTurn(document, links, (key) =>
      defer(() =>
        this.linkDocument(document, key.slice(0, -LOCAL_LINK.length), document[key]),
      ).pipe(catchError(() => of(null))),
    );
  }
}

function toDocument(results: Observable<WriteResult>): Observable<StoredDocument> {
  return results.pipe(
    map(({ document, message }) => {
      if (!document || Array.isArray(document)) {
        throw new FailedWrite(message);
      }
      return document;
    }),
  );
}

function getBackEndKey(field: string, table: string, related: StoredDocument): unknown {
  const uniqKey = StaticConfig.getUniqKey(table);
  const key = related[uniqKey];
  // One that is too large for the program is a text. A link would lose the zeros before a number.
  if (!/^(0|-?[1-9]\d*)$/.test(String(key))) {
    console.log('The unique key', uniqKey, 'is no whole number in', related);
    throw new Error(
      `The unique key of the document in "${field}" should be -1 or a positive integer, not "${key}"`,
    );
  }
  return key;
}

/** Changes the record in place, for all who hold it. */
function replaceContent(record: DocumentRecord, content: DocumentRecord): void {
  Object.keys(record).forEach((key) => delete record[key]);
  Object.assign(record, content);
}
