import type { Column } from '#lib/config-management/online/editing/column-changes';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { getLocalLink } from '#lib/storage/database/table-columns';
import { ConfigBrowserService } from './config-browser.service';
import { collectPieces, forEachChild, piecesIn } from './pieces';

/** What fills or reads a column of the local database. */
export interface ColumnUses {
  /** The questions whose answers it keeps. */
  questions: StoredPiece[];
  others: StoredPiece[];
}

/** Where a piece stands: in what shows or fills these tables, or in a form that is stored in them. */
interface Surroundings {
  tables: readonly unknown[];
  isForm?: boolean;
}

/** What pieces store that read tables. */
interface Reader {
  database?: unknown;
  multipleTable?: { databaseNme: string; filters?: StoredPiece[] | null }[] | null;
}

export function findColumnUses(
  configuration: ProjectConfiguration,
  { table, name }: Column,
): ColumnUses {
  const names: unknown[] = [name, getLocalLink(name)];
  const roots = ConfigBrowserService.inheritPerimeter(configuration).flatMap(piecesIn);
  const lists = collectPieces(roots)
    .filter((piece) => getTables(piece).includes(table))
    .map(({ object }) => object.id);
  const uses: ColumnUses = { questions: [], others: [] };

  const visit = (piece: StoredPiece, { tables, isForm }: Surroundings) => {
    const { key, labelField, filterField, valueFieldCustom, listId, listFilterField } =
      piece.object;
    const isNamed = tables.includes(table) && names.includes(key);
    const isRead =
      (tables.includes(table) && readsColumn(piece, names)) ||
      (piece.object.database === table &&
        [labelField, filterField, valueFieldCustom].some((field) => names.includes(field))) ||
      (lists.includes(listId as string) && names.includes(listFilterField)) ||
      (piece.object as Reader).multipleTable?.some(
        ({ databaseNme, filters }) =>
          databaseNme === table && filters?.some(({ object }) => names.includes(object.key)),
      );
    if (isNamed && isForm) {
      uses.questions.push(piece);
    } else if (isNamed || isRead) {
      uses.others.push(piece);
    }
    const inside = surround(piece) ?? { tables, isForm };
    forEachChild(piece, (child) => visit(child, inside));
  };
  roots.forEach((root) => visit(root, { tables: [] }));
  return uses;
}

/** What a piece means for those in it, unless that is what the one around it means. */
function surround(piece: StoredPiece): Surroundings | undefined {
  if (piece.class === 'Form') {
    const submissions = collectPieces(piece).filter(
      ({ class: kind, object }) => kind === 'SubmitForm' && object.type === 'storeDB',
    );
    const tables = [...new Set(submissions.flatMap(getTables))];
    // An answer that several tables keep has the same name in all of them.
    return { tables, isForm: tables.length === 1 };
  }
  // A collection is one answer, whatever it asks for.
  const tables = getTables(piece);
  return piece.class === 'Collection' || tables.length > 0 ? { tables } : undefined;
}

function getTables({ object }: StoredPiece): unknown[] {
  const { database, multipleTable } = object as Reader;
  return [...(multipleTable ?? []).map(({ databaseNme }) => databaseNme), database].filter(Boolean);
}

/** Whether an expression of the piece speaks of `document.remark`, for example. */
function readsColumn({ object }: StoredPiece, names: readonly unknown[]): boolean {
  return Object.values(object).some(
    (value) =>
      typeof value === 'string' &&
      [...value.matchAll(/\bdocument\??\.([\p{L}\p{M}\p{N}_$]+)/gu)].some(([, name]) =>
        names.includes(name),
      ),
  );
}
