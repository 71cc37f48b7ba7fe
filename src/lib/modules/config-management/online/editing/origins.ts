import type { StoredPiece } from '#lib/documents/config-document';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces, getOrigin } from '#lib/config-management/online/tree/pieces';

/** The pieces that another one may follow: named origins of its kind, in the order of the configuration. */
export function getPotentialOrigins(piece: StoredPiece): StoredPiece[] {
  return collectPieces(ConfigBrowserService.inheritPerimeter()).filter(
    ({ class: kind, object: { id, inheritData } }) =>
      kind === piece.class &&
      id !== piece.object.id &&
      inheritData?.isOrigin === true &&
      !inheritData.origin &&
      !!inheritData.originLabel &&
      // Applying one that stands inside the piece would destroy it.
      !collectPieces(piece).some((inner) => inner.object.id === id),
  );
}

/** The pieces that follow an origin. */
export function findTargetsByOriginId(id: string): StoredPiece[] {
  return collectPieces(ConfigBrowserService.inheritPerimeter()).filter(
    (piece) => getOrigin(piece) === id,
  );
}
