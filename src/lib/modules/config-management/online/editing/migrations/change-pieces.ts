import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { InheritUtils } from '#lib/config-forms/definitions/inherit-utils';
import { forEachChild, piecesIn } from '#lib/config-management/online/tree/pieces';
import type {
  ProjectConfiguration,
  StoredObject,
  StoredPiece,
} from '#lib/documents/config-document';

/** Changes a configuration in place. Run again it finds nothing left to change. */
export type Migration = (configuration: ProjectConfiguration) => void;

/** Changes the pieces of some kinds, or all. The children are those that a piece has after its change. */
export function changePieces(
  roots: unknown,
  kinds: readonly string[] | 'all',
  change: (piece: StoredPiece) => void,
): void {
  for (const piece of piecesIn(roots)) {
    if (kinds === 'all' || kinds.includes(piece.class)) {
      change(piece);
    }
    forEachChild(piece, (child) => changePieces(child, kinds, change));
  }
}

/** The roots of all pieces: the global action list, then the pages. */
export function allRoots({ globalConfig, pages }: ProjectConfiguration): unknown[] {
  return [globalConfig.object.actionList, ...pages];
}

export function createPiece(kind: string, values: Record<string, unknown>): StoredPiece {
  const object: StoredObject = {
    id: ComponentUtils.generatePieceId(kind),
    inheritData: InheritUtils.initializeInheritData({}),
    isDismissed: false,
    ...values,
  };
  return { class: kind, object };
}
