/*
 * Plays a user who edits, saves, moves, pastes and removes pieces in random order. The choices
 * made here draw on the given chance, and the history tells what led to a failure. Typing changes
 * only the forms, which stay open across edits, whereas the other edits pass through one method
 * that writes the configuration and checks it before it is put in place. A save also compares what
 * the form showed with what was stored.
 */
import { isReference } from '#lib/config-management/online/editing/copy-piece';
import type { ChangeRecord } from '#lib/config-management/online/editing/change-record';
import { ConfigWriterService } from '#lib/config-management/online/editing/config-writer.service';
import { copyPiece } from '#lib/config-management/online/editing/copy-piece';
import { inheritableProperties } from '#lib/config-management/online/editing/inheritance';
import { getPotentialOrigins } from '#lib/config-management/online/editing/origins';
import { findInconsistency } from '#lib/config-management/online/consistency-gate';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  collectPieces,
  findLineage,
  getOrigin,
  isOrigin,
  isPage,
} from '#lib/config-management/online/tree/pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { EditedPart } from '../edited-part';
import { applyOriginTo, copyOriginList, followOrigin, getStored } from '../follow-origin';
import { OpenPiece } from '../open-piece';
import { OpenPiecesService } from '../open-pieces.service';

/** Chooses: a number from 0 up to 1. */
export type Chance = () => number;

/** Edits origins and what follows them at random, in several forms at a time, and looks after each save whether all is right. */
export class RandomDesigner {
  /** What was done, the newest last. */
  readonly history: string[] = [];

  private readonly writer = new ConfigWriterService();
  private readonly forms = new OpenPiecesService();
  /**
   * Ids are added and never taken out, so a reference to a piece that was removed since is
   * accepted, while one to an id that never existed is a fault.
   */
  private readonly knownIds = new Set<unknown>();
  /**
   * Shared by the names of panels, children and values, so that no number is used twice.
   */
  private count = 0;

  constructor(private readonly chance: Chance) {
    // Comes first, as the panels below are made from these kinds.
    registerTestKinds();
    // Gives each of the two pages three panels with two panels in each: "home-a" holds
    // "home-a-named" and "home-a-link".
    const panels = (page: string) =>
      ['a', 'b', 'c'].map((name) => this.createPanel(`${page}-${name}`));
    useConfiguration(
      ['home', 'list'].map((route) => storedPage(route, { elements: panels(route) })),
    );
    // Run for the ids it collects, so that the first pieces count as known before anything is
    // edited.
    this.findFault(StaticConfig.getWholeConfig());
  }

  /** Makes one edit. Fails when a piece stores something else than it showed, or a reference leads nowhere. */
  edit(): void {
    const pieces = this.pieces.filter((piece) => !isPage(piece));
    const piece = this.pick(pieces);
    // Refills the configuration when few pieces are left. The piece picked above may be undefined
    // if there was none, but this branch returns before it is used.
    if (pieces.length < 10) {
      const parentElementRaw = this.pick(StaticConfig.pagesRow);
      this.write({
        type: 'addElement',
        parentElementRaw,
        elementRaw: this.createPanel(`panel-${this.count++}`),
      });
      return;
    }
    // The repeated entries are weights: of 19, typing takes 12, saving 4, and moving, removing and
    // pasting 1 each. So changes gather in several forms before one of them is saved.
    const edits = [
      ...Array<() => void>(12).fill(() => this.type(piece)),
      ...Array<() => void>(4).fill(() => this.save(piece)),
      () => this.move(piece),
      () => this.remove(piece),
      () => this.paste(piece),
    ];
    this.pick(edits)();
  }

  private get pieces(): StoredPiece[] {
    return collectPieces(ConfigBrowserService.inheritPerimeter());
  }

  private createPanel(id: string): StoredPiece {
    const [text, named] = [`${id}-text`, `${id}-named`];
    // The link names either its sibling or the panel around it, so the reference stays within the
    // panel that is made.
    return storedPiece('Panel', id, {
      text,
      elements: [
        storedPiece('Panel', named),
        storedPiece('Panel', `${id}-link`, { actionId: this.pick([named, id]) }),
      ],
    });
  }

  /** Changes something in a form, and leaves it open. */
  private type(piece: StoredPiece): void {
    // A piece with unsaved changes comes back with them, so edits from several calls add up in one
    // form.
    const form = this.forms.open(piece);
    const part = this.pick(partsOf(form));
    const { origin } = part.inheritData;
    const value = `value-${this.count++}`;
    const property = this.pick(['text', 'actionId']);
    // Each entry is as likely as the others, but some may do nothing: the last two need an origin,
    // and a text that follows is left alone.
    const edits: [name: string, edit: () => void][] = [
      // The first has no use-parent box, the second is locked while it follows.
      ['colour', () => part.write('colour', value)],
      ['text', () => part.follows('text') || part.write('text', value)],
      ['label', () => this.name(part)],
      ['origin', () => this.chooseOrigin(part)],
      ['child', () => this.addChild(part)],
      ['follow', () => origin && followOrigin(part, property, this.chance() < 0.6)],
      ['list', () => origin && copyOriginList(part, 'elements')],
    ];
    const [name, edit] = this.pick(edits);
    // Noted before the edit runs, so an edit that throws is in the history as well.
    this.history.push(`${name} of ${part.id} in ${form.id}`);
    edit();
    // The ids in the form count as known from here on, before a save is checked for references to
    // them.
    collectPieces(form.stored).forEach(({ object }) => this.knownIds.add(object.id));
  }

  private name(part: EditedPart): void {
    const { inheritData } = part;
    // A piece that follows an origin is not made one itself. Others become an origin nine times in
    // ten, and otherwise lose the mark.
    if (!inheritData.origin) {
      const isOrigin = this.chance() < 0.9;
      part.write('inheritData', { ...inheritData, isOrigin, originLabel: part.id });
    }
  }

  private chooseOrigin(part: EditedPart): void {
    const isStored = ConfigBrowserService.getConfigPieceById(part.id);
    // A part that is only in the form so far has no origins to choose from and ends up with none.
    const origins = isStored ? getPotentialOrigins(getStored(part)) : [];
    // Picks none one time in five, and also when there is nothing to pick. Null then frees the
    // part from an origin it had.
    const origin = this.chance() < 0.2 || origins.length === 0 ? null : this.pick(origins);
    this.history.push(`  ${origin?.object.id ?? 'none'}`);
    applyOriginTo(part, origin);
  }

  private addChild(part: EditedPart): void {
    const child = StaticDecoder.createClass<object>('Panel', { id: `new-${this.count++}` });
    part.write('elements', [...part.readList('elements'), child]);
  }

  private save(piece: StoredPiece): void {
    const form = this.forms.open(piece);
    if (form.changeCount === 0) {
      return;
    }
    // Must be read before the write, for it is what the form shows now and the later comparison
    // rests on it.
    const shown = getStored(form);
    const elementRaw = form.applyTo(piece);
    const followed = new Set(this.pieces.map(getOrigin));
    // Looks at the pieces inside as well, since any of them may be followed from elsewhere. The
    // form is then dropped with all that was typed in it.
    if (collectPieces(elementRaw).some((each) => followed.has(each.object.id) && !isOrigin(each))) {
      // An origin that others follow can't be saved as none.
      this.forms.forget(form);
      return;
    }
    const orphanRemove = this.chance() < 0.1;
    // The form is forgotten only after the write, so its changes are still there if the write
    // throws.
    this.write({ type: 'updateElement', elementRaw, orphanRemove });
    this.forms.forget(form);
    // A follower within the same form may lose children that the form showed, so the comparison is
    // left out.
    if (orphanRemove) {
      return;
    }
    const stored = new OpenPiece(ConfigBrowserService.getConfigPieceById(form.id) as StoredPiece)
      .stored;
    // Both sides become lists of texts, one for each piece, which are compared place by place. The
    // longer length is used so that a missing piece is noticed: with 3 shown and 2 stored, index 2
    // differs.
    const [before, after] = [shown, stored].map(valuesOf);
    const different = Array.from(
      { length: Math.max(before.length, after.length) },
      (_, index) => index,
    ).find((index) => before[index] !== after[index]);
    // Index 0 is a valid difference, hence the check for undefined.
    if (different !== undefined) {
      throw new Error(`${form.id} showed ${before[different]} and stored ${after[different]}`);
    }
  }

  private move(piece: StoredPiece): void {
    const parent = this.pick(this.pieces.filter(({ class: kind }) => kind !== 'ActionList'));
    // A lineage that isn't empty means the parent was found within the piece, which can't be moved
    // into itself.
    if (!findLineage(piece, parent.object.id).length) {
      const change = { elementRaw: piece, parentElementRaw: parent };
      this.write({ type: 'moveElement', moveElementId: piece.object.id as string, ...change });
      // Open forms take over the configuration as it is after the move and keep what was typed. No
      // element is in hand here.
      this.forms.reread(undefined);
    }
  }

  private paste(piece: StoredPiece): void {
    // Limits the growth by pasting. A copy brings the pieces inside it along, so one paste can
    // still go past 60.
    if (this.pieces.length < 60) {
      const parentElementRaw = this.pick(this.pieces);
      this.write({ type: 'pasteElement', parentElementRaw, elementRaw: copyPiece(piece) });
    }
  }

  private remove(piece: StoredPiece): void {
    // Leaves enough pieces to work with, as removing one takes those inside it too.
    if (this.pieces.length > 15) {
      const deleteBehavior = this.pick(['remove', 'setNoOrigin'] as const);
      this.write({ type: 'deleteElement', elementRaw: piece, deleteBehavior });
    }
  }

  private write(change: ChangeRecord): void {
    // Not every change has both fields, so they are read as optional, and the history line skips
    // what is absent.
    const { elementRaw, parentElementRaw } = change as {
      [name in 'elementRaw' | 'parentElementRaw']?: StoredPiece;
    };
    this.history.push(
      [change.type, elementRaw?.object.id, parentElementRaw?.object.id].filter(Boolean).join(' '),
    );
    const { configuration } = this.writer.write(StaticConfig.getWholeConfig(), change);
    // The second check runs only if the first finds nothing. A fault throws before the new
    // configuration is put in place.
    const fault = findInconsistency(configuration) ?? this.findFault(configuration);
    if (fault) {
      throw new Error(fault);
    }
    Object.assign(StaticConfig.config.configVersion as object, { configRaw: configuration });
  }

  /** A value that is marked as the origin's and isn't, or a reference to a piece that never was. */
  private findFault(configuration: ProjectConfiguration): string | undefined {
    const after = collectPieces(ConfigBrowserService.inheritPerimeter(configuration));
    // Lets a follower find its origin by id, wherever in the configuration that stands.
    const pieces = new Map<unknown, StoredPiece>(after.map((piece) => [piece.object.id, piece]));
    // All ids are added before the first piece is looked at, so a reference may lead to a piece
    // that comes later.
    after.forEach(({ object }) => this.knownIds.add(object.id));
    for (const piece of after) {
      const { id, inheritData } = piece.object;
      const origin = pieces.get(inheritData?.origin);
      for (const name of inheritableProperties(piece)) {
        // A missing value and null count as the same, here and on the origin's side.
        const value = piece.object[name] ?? null;
        // A reference is only asked to name a known id. It isn't compared with the origin's, as a
        // follower may point to a piece of its own.
        if (isReference(name)) {
          if (value && !this.knownIds.has(value)) {
            return `${id} names ${value as string}, which never was`;
          }
        } else if (
          origin &&
          inheritData?.fields?.[name] &&
          value !== (origin.object[name] ?? null)
        ) {
          return `${id} has ${name} ${value as string}, its origin ${origin.object.id} ${origin.object[name] as string}`;
        }
      }
    }
    return undefined;
  }

  private pick<Item>(items: readonly Item[]): Item {
    // Since chance stays below 1, the index stays within the list: 0.99 of 3 items gives 2. An
    // empty list gives undefined.
    return items[Math.floor(this.chance() * items.length)];
  }
}

/**
 * Lists the part itself and then those below it in depth, following only the "elements" property.
 */
function partsOf(part: EditedPart): EditedPart[] {
  return [part, ...part.readList('elements').flatMap((child) => partsOf(part.part(child)))];
}

/** What a form shows of a piece and those in it. */
function valuesOf(piece: StoredPiece): string[] {
  // Only the values that the edits touch are compared. An undefined value is left out of the text
  // while null is written, so the two count as different. The mark on the text matters only where
  // there is an origin.
  return collectPieces(piece).map((each) => {
    const { id, text, colour, actionId } = each.object as Record<string, unknown>;
    const { origin, fields } = each.object.inheritData ?? {};
    const follows = origin ? { origin, text: !!fields?.text } : undefined;
    return JSON.stringify({ id, text, colour, actionId, follows });
  });
}
