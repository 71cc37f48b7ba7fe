import { concatMap, map, of, take, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ManageData } from '#lib/actions/helpers/manage-data/manage-data.definition';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { Context, FormData } from '#lib/config-forms/definitions/context';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord, StoredDocument, WriteResult } from '#lib/documents/document-types';
import { inTurn } from '#lib/shared/utils/in-turn';
import { getLocalLink } from '#lib/storage/database/table-columns';
import { findRow } from '#lib/storage/store/find-row';
import { reloadDocument } from '#lib/storage/store/reload-document';
import type { UpdateStoreService } from '#lib/storage/store/update-store.service';

const LOCAL_LINK = getLocalLink('');

/** What the action that submits says about it. */
interface SubmissionSettings extends ConfigPiece {
  readonly addDataToForm: ManageData[];
  readonly unfinishedRows: WeakMap<object, StoredDocument>;
}

/** The values were refused. They are still in the form, and can be submitted again. */
export class FailedWrite extends Error {}

/** One submission of a form into a table of the local database. */
export class DocumentSubmission {
  private readonly updateStoreService: UpdateStoreService;
  private readonly formValue: Record<string, unknown>;

  constructor(
    private readonly action: SubmissionSettings,
    private readonly context: Context,
    private readonly formData: FormData,
    private readonly table: string,
  ) {
    this.updateStoreService = action.getService('updateStoreService');
    this.formValue = formData.inProgressFormValue;
  }

  /** Emits the document as it is stored now. Fails with a `FailedWrite` when the database refuses it. */
  save(): Observable<StoredDocument> {
    switch (this.formData.formType) {
      case 'new':
        return this.createNew();
      case 'edit':
        return this.update();
      case 'duplicate':
        return this.duplicate();
      default:
        throw new Error(`A form cannot have the type "${this.formData.formType as string}"`);
    }
  }

  /** Creates the row first, since the values to add may depend on its local id. */
  private createNew(): Observable<StoredDocument> {
    const origin = this.formData.baseDocument ?? this.formData;
    const { unfinishedRows } = this.action;
    return this.integrateFormInDocument<DocumentRecord>({}).pipe(
      concatMap((document) => this.createRow(document, unfinishedRows.get(origin))),
      tap((row) => unfinishedRows.set(origin, row)),
      concatMap((row) => this.manageAdditionalData(row, 'create')),
      concatMap((row) => toDocument(this.updateStoreService.updateDocument(row))),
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
          row
            ? this.updateStoreService.updateDocument({ ...row, ...document })
            : this.updateStoreService.createDocument(this.table, document),
        ),
      ),
    );
  }

  private update(): Observable<StoredDocument> {
    const { baseDocument } = this.formData;
    return this.reloadBaseDocument(structuredClone(baseDocument) as StoredDocument).pipe(
      concatMap((document) => this.integrateFormInDocument(document)),
      concatMap((document) => this.manageAdditionalData(document, 'update')),
      concatMap((document) =>
        toDocument(this.updateStoreService.updateDocument(document)).pipe(
          tap(() => replaceContent(baseDocument, document)),
        ),
      ),
    );
  }

  private duplicate(): Observable<StoredDocument> {
    const { baseDocument } = this.formData;
    return this.integrateFormInDocument(structuredClone(baseDocument)).pipe(
      tap((document) => {
        delete document['xxx_id'];
        delete document[StaticConfig.getUniqKey(document['xxx_table'] as string)];
      }),
      concatMap((document) => this.manageAdditionalData(document, 'create')),
      concatMap((document) =>
        toDocument(this.updateStoreService.createDocument(this.table, document)).pipe(
          tap(() => replaceContent(baseDocument, document)),
        ),
      ),
    );
  }

  /** An action or the back end may have changed the document while the form was open. */
  private reloadBaseDocument(baseDocument: StoredDocument): Observable<StoredDocument> {
    return reloadDocument(baseDocument).pipe(
      map((document) => {
        if (!document) {
          const { xxx_table, xxx_id } = baseDocument;
          throw new Error(`The document ${xxx_id} of ${xxx_table} is not there any more`);
        }
        return document;
      }),
    );
  }

  private integrateFormInDocument<Document extends DocumentRecord>(
    document: Document,
  ): Observable<Document> {
    Object.assign(document, { xxx_last_update: Math.round(Date.now() / 1000) });
    const keys = Object.keys(this.formValue).filter((key) => key !== 'undefined');
    return inTurn(document, keys, (key) => this.manageRegularField(document, key));
  }

  private manageRegularField(document: DocumentRecord, key: string): Observable<unknown> {
    const value = this.formValue[key];
    return key.includes(LOCAL_LINK)
      ? this.linkDocument(document, key.slice(0, -LOCAL_LINK.length), value)
      : of((document[key] = value));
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
    return findRow(dbName, localId).pipe(
      tap((related) => {
        const key = related ? getBackEndKey(field, dbName, related) : DEFAULT_API_KEY_VALUE;
        const isKnown = key > 0;
        document[field] = isKnown ? key : DEFAULT_API_KEY_VALUE;
        document[getLocalLink(field)] = related && !isKnown ? localId : DEFAULT_LOCAL_KEY_VALUE;
      }),
    );
  }

  /** Lets the configured pieces write into the document. */
  private manageAdditionalData<Document extends DocumentRecord>(
    document: Document,
    mode: 'create' | 'update',
  ): Observable<Document> {
    const pieces = this.action.addDataToForm.filter(
      ({ doOnUpdate, isDismissed }) => !isDismissed && (mode === 'create' || doOnUpdate),
    );
    // An expression may follow a value for ever: the first one counts.
    return inTurn(document, pieces, (piece) =>
      piece.manageData({ document, context: this.context }).pipe(take(1)),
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

function getBackEndKey(field: string, table: string, related: StoredDocument): number {
  const uniqKey = StaticConfig.getUniqKey(table);
  const key = related[uniqKey];
  if (!Number.isInteger(key)) {
    console.log('The unique key', uniqKey, 'is no whole number in', related);
    throw new Error(
      `The unique key of the document in "${field}" should be -1 or a positive integer, not "${key}"`,
    );
  }
  return key as number;
}

/** Changes the record in place, for all who hold it. */
function replaceContent(record: DocumentRecord, content: DocumentRecord): void {
  Object.keys(record).forEach((key) => delete record[key]);
  Object.assign(record, content);
}
