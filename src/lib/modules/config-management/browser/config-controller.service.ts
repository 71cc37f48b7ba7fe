import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { InheritUtils } from '#lib/config-forms/definitions/inherit-utils';
import type { StoredPage, StoredPiece } from '#lib/config-management/state/config-document';
import { ConfigBrowserService } from './config-browser.service';
import type { SearchRoots } from './config-browser.service';

const PAGE_CLASSES = ['PageBasic', 'PageScrollView'];

/** Checks the stored configuration before the designer saves it, and repairs what migrations may repair. */
export class ConfigControllerService {
  /** The ids that several pieces have; when pieces have no id, those pieces instead. */
  static findDuplicateIds(): StoredPiece[] | string[] {
    const pieces = collectPieces(ConfigBrowserService.inheritPerimeter());
    const piecesWithoutId = pieces.filter((piece) => !piece.object.id);
    if (piecesWithoutId.length > 0) {
      console.error('Undefined IDs !!!', piecesWithoutId);
      return piecesWithoutId;
    }
    const duplicates = findDuplicates(pieces.map((piece) => piece.object.id as string));
    if (duplicates.length > 0) {
      console.error('Duplicated IDs !!!', duplicates);
    }
    return duplicates;
  }

  /** The routes that several pages have. Pages without a route share a missing one. */
  static findDuplicateRoutes(pages: readonly StoredPage[]): (string | undefined)[] {
    const duplicates = findDuplicates<string | undefined>(pages.map((page) => page.object.route));
    if (duplicates.length > 0) {
      console.error('Duplicated routes !!!', duplicates);
    }
    return duplicates;
  }

  /** Whether a synchronisation lists a table twice. Fails when one has no list of tables. */
  static findSyncConfigErrors(): boolean {
    let hasErrors = false;
    for (const piece of collectPieces(ConfigBrowserService.inheritPerimeter())) {
      if (piece.class !== 'Synchronization') {
        continue;
      }
      const { id } = piece.object;
      const tables = piece.object['tables'] as StoredPiece<{ name?: string }>[] | null | undefined;
      if (!tables) {
        console.error(`no table for synAction ${id}`, piece);
        throw new Error(`no table for synAction ${id}`);
      }
      const duplicates = findDuplicates(tables.map((table) => table.object.name));
      if (duplicates.length > 0) {
        console.error(`Duplicates tables in sync ${id}`, duplicates);
        hasErrors = true;
      }
    }
    return hasErrors;
  }

  /** Whether a piece is both origin and target, or follows a piece that is no origin. */
  static findOriginInconsistencies(): boolean {
    const pieces = collectPieces(ConfigBrowserService.inheritPerimeter());
    const originsAndTargets = pieces.filter((piece) => isOrigin(piece) && getOrigin(piece));
    if (originsAndTargets.length > 0) {
      console.error('some object are origin and target', originsAndTargets);
      return true;
    }
    const originIds = collectIds(pieces.filter(isOrigin));
    const lostTargets = pieces.filter((piece) => !isPage(piece) && isLostTarget(piece, originIds));
    if (lostTargets.length > 0) {
      console.error(
        'elements that inherit from an elt not defined as origin, or an unknow elt',
        lostTargets,
      );
      return true;
    }
    return false;
  }

  /** Leaves each duplicated id to its first piece, and gives the others a new one. */
  static fixDuplications(): void {
    const duplicates = new Set<unknown>(this.findDuplicateIds());
    const kept = new Set<unknown>();
    for (const piece of collectPieces(ConfigBrowserService.inheritPerimeter())) {
      const { id } = piece.object;
      if (kept.has(id)) {
        piece.object.id = `${piece.class}-${ComponentUtils.generateId()}`;
      } else if (duplicates.has(id)) {
        kept.add(id);
      }
    }
  }

  /** Gives an empty inheritance record to every piece that has none, pages apart. */
  static fixNoInheritData(roots: SearchRoots): void {
    for (const piece of collectPieces(roots)) {
      if (!isPage(piece) && !piece.object.inheritData) {
        console.log('fix inheritData from ', piece);
        piece.object.inheritData = InheritUtils.initializeInheritData({});
      }
    }
  }

  /** Marks the pieces that others follow as origins, and frees those that follow themselves. */
  static fixOriginInconsistencies(roots: SearchRoots): void {
    const pieces = collectPieces(roots).filter((piece) => !isPage(piece));
    const originIds = collectIds(pieces.filter(isOrigin));
    const lostTargets = pieces.filter((piece) => isLostTarget(piece, originIds));
    // Of pieces with the same id the first counts.
    const piecesById = new Map(pieces.map((piece) => [piece.object.id, piece] as const).reverse());
    for (const target of lostTargets) {
      const origin = piecesById.get(getOrigin(target) as string);
      if (origin) {
        origin.object.inheritData ??= {};
        origin.object.inheritData.isOrigin = true;
      }
    }
    for (const { object } of pieces) {
      if (object.inheritData?.origin && object.inheritData.origin === object.id) {
        object.inheritData.origin = null;
      }
    }
  }
}

/** The pieces of the roots and all below them, each before those below it. */
function collectPieces(roots: SearchRoots): StoredPiece[] {
  const pieces: StoredPiece[] = [];
  ConfigBrowserService.recursiveFindElements(roots, undefined, pieces, () => true);
  return pieces;
}

function collectIds(pieces: readonly StoredPiece[]): Set<string | undefined> {
  return new Set(pieces.map((piece) => piece.object.id));
}

/** The values that occur more than once, each once, in ascending order. */
function findDuplicates<Value extends string | undefined>(values: readonly Value[]): Value[] {
  const seen = new Set<Value>();
  const duplicates = new Set<Value>();
  for (const value of values) {
    (seen.has(value) ? duplicates : seen).add(value);
  }
  return [...duplicates].sort();
}

function isPage(piece: StoredPiece): boolean {
  return PAGE_CLASSES.includes(piece.class);
}

function isOrigin(piece: StoredPiece): boolean {
  return !!piece.object.inheritData?.isOrigin;
}

/** The id of the piece that this one follows, if any. */
function getOrigin(piece: StoredPiece): string | null | undefined {
  return piece.object.inheritData?.origin;
}

function isLostTarget(piece: StoredPiece, originIds: ReadonlySet<string | undefined>): boolean {
  const origin = getOrigin(piece);
  return !!origin && !originIds.has(origin);
}
