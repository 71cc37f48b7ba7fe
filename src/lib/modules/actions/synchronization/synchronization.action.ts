import type { Observable } from 'rxjs';
import { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { DocumentRecord } from '#lib/documents/document-types';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';

/** Exchanges the documents of the local database with the back end of the project. */
@DefinitionExtends('Action')
export class Synchronization extends Action {
  /** An expression that gives the name under which the back end knows the user. */
  @InheritableProperty(null)
  username!: string | null;

  /** An expression that reads the password from where it is kept. */
  @InheritableProperty(null)
  password!: string | null;

  /** Stands before the names of files when the back end stores no addresses. */
  @InheritableProperty(null)
  mediaBaseUrl!: string | null;

  /** An expression that makes the address of a file from its name, `__originalUrl__`. */
  @InheritableProperty(null)
  mediaUrlTransform!: string | null;

  /** Exchanges one document, with the new ones that it relates to, instead of whole tables. */
  @InheritableProperty(null)
  syncOneElement!: boolean | null;

  /** An expression that gives this document, such as "submitedDocument". */
  @InheritableProperty(false)
  oneElementPath!: string | false;

  @ConfigPieceProperty('multi')
  tables!: SyncTable[];

  /** Gives the document of the latest execution. */
  obsOneElementPath?: Observable<DocumentRecord>;

  constructor(decodedObject: DecodedObject = {}) {
    super(decodedObject);
    // Older configurations hold the tables under their names, or as plain records.
    if (decodedObject.tables) {
      decodedObject.tables = toSyncTables(decodedObject.tables as SyncTable[]);
    }
  }

  /** Fails at once while another synchronisation is in progress. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    this.tables = toSyncTables(this.tables);
    this.obsOneElementPath = this.oneElementPath
      ? this.getService('evalService').getValue(this.oneElementPath, context)
      : undefined;
    return this.getService('syncService').launch(this);
  }

  override get className(): string {
    return 'Synchronization';
  }
}

/** Expressions may give the tables by name, and as plain records. */
function toSyncTables(tables: SyncTable[] | Record<string, SyncTable>): SyncTable[] {
  const list = Array.isArray(tables) ? tables : Object.values(tables);
  return list.length === 0 || list[0] instanceof SyncTable
    ? list
    : list.map((values) =>
        StaticDecoder.createClass<SyncTable>('SyncTable', { ...(values as object) }),
      );
}
