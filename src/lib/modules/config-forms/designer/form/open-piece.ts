import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { foreseeSave } from '#lib/config-management/online/editing/edit-pieces';
import { inheritableProperties } from '#lib/config-management/online/editing/inheritance';
import { findPlace } from '#lib/config-management/online/editing/piece-places';
import { takeOverChanges } from '#lib/config-management/online/editing/take-over-changes';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  collectIds,
  collectPieces,
  isStoredPiece,
  piecesIn,
  removeFrom,
} from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { EditedPart } from './edited-part';
import { addImplied, addImpliedFor, decode } from './implied-pieces';

/** A stored piece in its form, until it is saved or the changes are taken back. */
export class OpenPiece extends EditedPart {
  /** As it was when it was opened, and as `stored` makes it. */
  private readonly opened: StoredPiece;

  constructor(stored: StoredPiece) {
    for (const { class: kind, object } of collectPieces(stored)) {
      object.id ??= ComponentUtils.generatePieceId(kind);
    }
    super(decode(addImplied(stored)));
    this.opened = structuredClone(this.stored);
  }

  /** The piece with all that was typed, as it would be stored. */
  get stored(): StoredPiece {
    const stored = AttributeManager.getStorableObject(this.values as ConfigPiece);
    const parts = new Map(this.allParts.map((part) => [part.id, part]));
    for (const piece of collectPieces(stored)) {
      keepOwn(piece, parts.get(piece.object.id as string));
    }
    return stored;
  }

  /** As it would be stored if it were saved now: others may have changed it, or its origin, since it was opened. */
  get current(): StoredPiece {
    const stored = ConfigBrowserService.getConfigPieceById(this.id);
    return stored ? foreseeSave(StaticConfig.getWholeConfig(), this.applyTo(stored)) : this.stored;
  }

  /** What is stored by now, with the changes. */
  applyTo(stored: StoredPiece): StoredPiece {
    if (this.changeCount === 0) {
      return stored;
    }
    const known = addImpliedFor(stored, this.opened, this.stored);
    const edited = takeOverChanges(known, this.opened, this.stored);
    leaveElsewhere(edited);
    return edited;
  }
}

/**
 * A form shows the pieces that a save would copy from an origin. Another save may have stored them meanwhile, and
 * somebody may have moved them since: they stay where they are by now.
 */
function leaveElsewhere(edited: StoredPiece): void {
  const configuration = StaticConfig.getWholeConfig();
  for (const piece of collectPieces(edited)) {
    const stored = findPlace(configuration, piece.object.id)?.piece;
    const heldIds = collectIds(piecesIn(Object.values(stored?.object ?? {}).flat()));
    removeFrom(
      piece,
      (value) =>
        isStoredPiece(value) &&
        !heldIds.has(value.object.id) &&
        !!findPlace(configuration, value.object.id),
    );
  }
}

/** Whoever changes a value that follows the origin means to have one of his own, and without a flag it follows. */
function keepOwn(piece: StoredPiece, part: EditedPart | undefined): void {
  const { inheritData } = piece.object;
  if (part && inheritData?.origin) {
    const own = inheritableProperties(piece).filter((name) => part.isOwn(name));
    const fields = {
      ...inheritData.fields,
      ...Object.fromEntries(own.map((name) => [name, false])),
    };
    piece.object.inheritData = { ...inheritData, fields };
  }
}

/** A piece in a form, as it would be stored if the form were saved now; nothing when it is gone. */
export function findCurrent({ root, id, values }: EditedPart): StoredPiece | undefined {
  const whole =
    root instanceof OpenPiece
      ? root.current
      : AttributeManager.getStorableObject(values as ConfigPiece);
  return ConfigBrowserService.recursiveFindElement(whole, id);
}
