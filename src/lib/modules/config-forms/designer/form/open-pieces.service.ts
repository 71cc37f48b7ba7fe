import { Injectable } from '@angular/core';
import type { StoredPiece } from '#lib/documents/config-document';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { OpenPiece } from './open-piece';

/** Keeps what was typed and not saved yet with its piece, whatever the designer looks at meanwhile. */
@Injectable({ providedIn: 'root' })
export class OpenPiecesService {
  private readonly pieces = new Map<string, OpenPiece>();

  /** The pieces that hold changes. */
  get changed(): OpenPiece[] {
    return [...this.pieces.values()].filter(({ changeCount }) => changeCount > 0);
  }

  open(stored: StoredPiece): OpenPiece {
    const kept = this.pieces.get(stored.object.id ?? '');
    if (kept?.changeCount && isEqual(kept.stored, kept.current)) {
      return kept;
    }
    const piece = kept?.changeCount ? renew(kept, stored) : new OpenPiece(stored);
    this.pieces.set(piece.id, piece);
    return piece;
  }

  /** Whether the piece is still the one to edit. */
  holds(piece: OpenPiece | undefined): boolean {
    return !!piece && this.pieces.get(piece.id) === piece;
  }

  /** Drops the changes of a piece: they are saved, or taken back. */
  forget({ id }: OpenPiece): void {
    this.pieces.delete(id);
  }

  /** Takes over what was changed elsewhere, keeps what was typed, and shows the element in hand anew. */
  reread(idInHand: string | undefined): void {
    const { changed } = this;
    this.pieces.clear();
    for (const typed of changed) {
      const stored = ConfigBrowserService.getConfigPieceById(typed.id);
      this.pieces.set(typed.id, stored ? renew(typed, stored) : typed);
    }
    const inHand = idInHand && ConfigBrowserService.getConfigPieceById(idInHand);
    if (inHand) {
      StaticOnlineConfig.updateFocusedElement(inHand);
    } else {
      // The element form may not have been open yet.
      StaticOnlineConfig.focusedElement?.next({});
    }
  }

  forgetAll(): void {
    this.pieces.clear();
  }
}

/** The piece as it is stored by now, with what was typed. */
function renew(typed: OpenPiece, stored: StoredPiece): OpenPiece {
  const source = new OpenPiece(typed.current);
  const piece = new OpenPiece(stored);
  // The same may be stored in two ways.
  const [now, own] = [piece, source].map((each) => each.stored.object);
  Object.keys({ ...now, ...own })
    .filter((name) => !isEqual(now[name], own[name]))
    .forEach((name) => piece.take(name, source.read(name)));
  return piece;
}

function isEqual(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
