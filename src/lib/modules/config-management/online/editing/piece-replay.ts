/*
 * Merges three states of a piece: as it was before the edit, as the edit left it, and as it stands
 * in `configuration` now. Where the edit and later changes collide, `referee` decides. Each result
 * goes through `write`, which replaces `configuration`, so later lookups see what earlier steps
 * did and the order of calls matters. When the surroundings of an edit are gone, `restore` brings
 * them back through `addPiece` or `addPage`, and `addPiece` in turn calls `restore` for a missing
 * parent.
 */
import {
  collectPieces,
  getOrigin,
  isPage,
  piecesIn,
} from '#lib/config-management/online/tree/pieces';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPage,
  StoredPiece,
} from '#lib/documents/config-document';
import type { ChangeFields, ChangeRecord } from './change-record';
import { ChangeReferee } from './change-referee';
import type { ReplayCircumstances } from './change-referee';
import { ConfigWriterService } from './config-writer.service';
import { reComputeOrders } from './edit-pieces';
import { findPlace } from './piece-places';
import { takeOverChanges } from './take-over-changes';

/** Makes an edit of elements or pages again, on a configuration that others may have changed since. */
export abstract class PieceReplay {
  readonly referee: ChangeReferee;
  /** What the designer has to know of it. */
  readonly notices: string[] = [];
  /** The parts that the edit changed, as they were and as it left them. */
  protected readonly before: ImpactedConfig;
  /**
   * Tells where the edit wanted a piece to stand: parents and neighbours are looked up here, then
   * searched for in `configuration` by id.
   */
  protected readonly after: ImpactedConfig;

  constructor(
    public configuration: ProjectConfiguration,
    commit: PendingCommit,
    circumstances: ReplayCircumstances,
  ) {
    this.before = commit.before ?? {};
    this.after = commit.impactedConfig;
    // The callback looks at `this.configuration` at the time of each call, so the referee sees the
    // outcome of the writes so far, not the configuration given at the start.
    this.referee = new ChangeReferee(commit, circumstances, (id) => !!this.find(id));
  }

  protected write(change: ChangeRecord): void {
    const { configuration, impactedElements } = new ConfigWriterService().write(
      this.configuration,
      change,
    );
    // `findOrder` gives orders such as 3.1 or -1, so the elements of each touched page go through
    // `reComputeOrders`, in place, before another step reads them.
    configuration.pages
      .filter(({ object }) => impactedElements.routes.includes(object.route))
      .forEach(({ object }) => reComputeOrders(object.elements));
    this.configuration = configuration;
  }

  protected updatePiece(saved: StoredPiece, orphanRemove: boolean): void {
    const edited = this.tidyCopies(saved);
    const id = edited.object.id as string;
    const before = findPlace(this.before, id)?.piece as StoredPiece;
    const now = this.find(id);
    // Somebody deleted the piece since. `restore` takes it from `after`, where it already has the
    // edit's values, so there is nothing left to merge.
    if (!now) {
      this.restore(id);
      return;
    }
    const merged = this.mergePiece(now, before, edited);
    // Compared as text, so that 1 and '1' are the same place. `mergePiece` ignores the edit's own
    // order, which is why a real move needs a fresh one here.
    if (String(before.object.order) !== String(edited.object.order)) {
      merged.object.order = this.findOrder(id);
    }
    this.write({ type: 'updateElement', elementRaw: merged, orphanRemove });
    // Has to follow the write: the save of the origin must find the piece in the configuration
    // with its new inheritance record.
    if (!isSameInheritance(merged, now)) {
      this.followOrigin(merged);
    }
  }

  /** What a piece got from an origin that is gone by now stays with it, but for what was dropped since. */
  private tidyCopies(saved: StoredPiece): StoredPiece {
    // A copy, since the pending commit still holds `saved` and may be replayed again.
    const tidied = structuredClone(saved);
    for (const piece of collectPieces(tidied)) {
      const { origin, fields = {} } = piece.object.inheritData ?? {};
      if (origin && !this.find(origin)) {
        for (const name of Object.keys(fields).filter((each) => fields[each])) {
          // The place names the value in the origin, not in this piece, because it was there that
          // somebody dropped something.
          const place = [origin, 'object', name];
          piece.object[name] = this.referee.undoDropped(place, piece.object[name]);
        }
      }
    }
    return tidied;
  }

  /** The edit knows the origin as it was then. A save of that brings all that follows it in step. */
  private followOrigin(piece: StoredPiece): void {
    // Without an origin, or with one that is gone, `find` gives undefined and nothing is written.
    const origin = this.find(getOrigin(piece));
    if (origin) {
      this.write({ type: 'updateElement', elementRaw: origin, orphanRemove: false });
    }
  }

  protected addPiece(elementRaw: StoredPiece): void {
    const id = elementRaw.object.id as string;
    const parentId = findPlace(this.after, id)?.parent?.object.id as string;
    // The order of these checks matters. A piece that is there is not added twice; then the parent
    // is brought back, unless the designer would rather have it deleted; and as a restored parent
    // may bring the piece along, it is looked for once more.
    if (this.find(id) || !this.restore(parentId) || this.find(id)) {
      return;
    }
    const parentElementRaw = this.findParent(id);
    const { object: holder } = findPlace(this.after, id)?.parent as StoredPiece;
    // The property is read from the parent as the edit left it, since the present parent doesn't
    // hold the piece yet.
    const property = Object.keys(holder).find((name) =>
      piecesIn(holder[name]).some((each) => each.object.id === id),
    ) as string;
    if (property === 'elements') {
      const object = { ...elementRaw.object, order: this.findOrder(id) };
      this.write({ type: 'addElement', parentElementRaw, elementRaw: { ...elementRaw, object } });
      return;
    }
    // Actions, for example, are no elements.
    const parent = structuredClone(parentElementRaw);
    // A list keeps what it holds now and gets the piece at its end; a property for a single piece
    // holds just the new one.
    parent.object[property] = Array.isArray(holder[property])
      ? [...piecesIn(parent.object[property]), elementRaw]
      : elementRaw;
    this.write({ type: 'updateElement', elementRaw: parent, orphanRemove: false });
  }

  protected movePiece({ moveElementId: id, elementRaw }: ChangeFields['moveElement']): void {
    // Looked up before `restore` on purpose. If the piece was missing, restoring puts it where the
    // edit had moved it, and no move is left to make.
    const now = this.find(id);
    if (!this.restore(id) || !now) {
      return;
    }
    const parent = this.findParent(id);
    const current = findPlace(this.configuration, id)?.parent?.object.id;
    // If the referee settles on the parent of now, the whole step ends without a write.
    if (this.referee.choose([id, 'parent'], current, parent.object.id) !== parent.object.id) {
      return;
    }
    const before = findPlace(this.before, id)?.piece as StoredPiece;
    const merged = this.mergePiece(now, before, elementRaw);
    merged.object.order = this.findOrder(id);
    this.write({
      type: 'moveElement',
      moveElementId: id,
      elementRaw: merged,
      parentElementRaw: parent,
    });
  }

  /**
   * Brings back a piece of the edit, with all that somebody else deleted around it. Answers whether it is
   * there: the designer may rather have it deleted.
   */
  private restore(id: string): boolean {
    const missing: StoredPiece[] = [];
    // Climbs from the piece to its root, so `missing` starts with the innermost. If an element and
    // its group are gone but the page is there, it holds the element, then the group.
    for (let place = findPlace(this.after, id); place;) {
      const { piece, parent } = place;
      if (!this.findAgain(piece)) {
        missing.push(piece);
      }
      place = parent && findPlace(this.after, parent.object.id as string);
    }
    // Also the answer when the edit's own parts don't hold the id at all, as the loop then never
    // runs.
    if (missing.length === 0) {
      return true;
    }
    const piece = this.referee.chooseDeleted(missing);
    if (piece) {
      if (isPage(piece)) {
        this.addPage(piece as StoredPage);
      } else {
        this.addPiece(piece);
      }
      // The restored pieces carry values from the time of the edit, so the origin of each is saved
      // again to bring them up to date.
      collectPieces(piece).forEach((each) => this.followOrigin(each));
    }
    return !!piece;
  }

  private mergePiece(now: StoredPiece, before: StoredPiece, edited: StoredPiece): StoredPiece {
    const { origin, fields } = edited.object.inheritData ?? {};
    // Values count as the origin's only if the piece follows the same origin in the edit and now.
    const follows = !!origin && origin === getOrigin(now);
    const { fields: fieldsNow } = now.object.inheritData ?? {};
    // With `{ label: true, color: true }` in the edit and `{ label: true, color: false }` now,
    // only `label` is followed: it takes the present value, while the edit's `color` goes into the
    // merge.
    const followed = Object.keys(fields ?? {}).filter(
      (name) => follows && fields?.[name] && fieldsNow?.[name],
    );
    const object = {
      ...edited.object,
      // The order says where an element was put, which others change with each neighbour.
      order: before.object.order,
      // These values are the origin's, whoever has changed that.
      ...Object.fromEntries(followed.map((name) => [name, now.object[name]])),
    };
    const choose = this.referee.chooseIn([now.object.id as string]);
    const merged = this.referee.withoutStanding(
      takeOverChanges(now, before, { ...edited, object }, choose),
      now,
    );
    // Needed only where this edit set the origin; a piece that had it before is covered by the
    // followed fields above.
    if (origin && origin !== getOrigin(before)) {
      this.tieToOrigin(merged, { ...edited, object });
    }
    return merged;
  }

  /** Whoever gives a piece an origin changes all values that follow it, even those that look the same. */
  private tieToOrigin({ object }: StoredPiece, edited: StoredPiece): void {
    const { fields = {} } = edited.object.inheritData ?? {};
    for (const name of Object.keys(fields).filter((each) => fields[each])) {
      const [now, own] = [object[name], edited.object[name]];
      object[name] = this.referee.choose([object.id as string, 'object', name], now, own);
      // The value of somebody else won, so the field is marked as not following. Otherwise the
      // save of the origin in `followOrigin` would replace it.
      if (object[name] !== own) {
        Object.assign(object.inheritData?.fields ?? {}, { [name]: false });
      }
    }
  }

  protected deletePiece({ elementRaw, deleteBehavior }: ChangeFields['deleteElement']): void {
    const id = elementRaw.object.id as string;
    const now = this.find(id);
    // Undefined stands for the deletion. If the referee answers with the piece, it stays; if it is
    // gone already, there is nothing to do.
    if (now && !this.referee.choose([id], now, undefined)) {
      // Somebody else may have made a follower meanwhile.
      const behavior = deleteBehavior === 'shouldNotHaveTargets' ? 'setNoOrigin' : deleteBehavior;
      this.write({ type: 'deleteElement', elementRaw: now, deleteBehavior: behavior });
    }
  }

  protected updatePage(route: string, edited: StoredPage): void {
    const before = this.pageBefore(route);
    const now = this.findPage(before);
    if (!now) {
      this.restore(edited.object.id as string);
      return;
    }
    // Another kind of page has another id.
    const [was, is] = [before, edited].map((page) => withId(page, now.object.id));
    // The place uses the id from before the edit, although both states carry the present id for
    // the merge.
    const choose = this.referee.chooseIn([before.object.id as string]);
    const merged = this.referee.withoutStanding(takeOverChanges(now, was, is, choose), now);
    // The ids were made alike for the merge, so an edit that changed the kind has to put its own
    // id back.
    if (edited.object.id !== before.object.id) {
      merged.object.id = edited.object.id;
    }
    // Without this check, a page with a new id but the same route would find its own former entry
    // in the way, and be renamed.
    if (merged.object.route !== now.object.route) {
      this.giveFreeRoute(merged);
    }
    // Somebody may have changed the route since, so the page is addressed by its present one.
    this.write({ type: 'updatePage', updatePageRoute: now.object.route, pageRaw: merged });
  }

  protected addPage(page: StoredPage): void {
    if (!this.find(page.object.id as string)) {
      // Copied because `giveFreeRoute` may change the route, which must not reach the commit.
      const pageRaw = structuredClone(page);
      this.giveFreeRoute(pageRaw);
      this.write({ type: 'addPage', pageRaw });
    }
  }

  protected deletePage(route: string): void {
    const now = this.findPage(this.pageBefore(route));
    // The page was found by its id, so one that got another route meanwhile is still deleted,
    // under that route.
    if (now && !this.referee.choose([now.object.id as string], now, undefined)) {
      this.write({ type: 'deletePage', deletePageRoute: now.object.route });
    }
  }

  private find(id: string | null | undefined): StoredPiece | undefined {
    // `findPlace` records no piece without an id, so undefined finds nothing.
    return findPlace(this.configuration, id ?? undefined)?.piece;
  }

  private pageBefore(route: string): StoredPage {
    return this.before.pages?.find(({ object }) => object.route === route) as StoredPage;
  }

  /** A page has another id once somebody changed its kind. One of the same kind is a new page. */
  private findPage(known: StoredPage): StoredPage | undefined {
    const { pages } = this.configuration;
    const { id, route } = known.object;
    return (
      pages.find(({ object }) => object.id === id) ??
      pages.find((page) => page.object.route === route && kindOf(page) !== kindOf(known))
    );
  }

  private findAgain(piece: StoredPiece): StoredPiece | undefined {
    return (
      this.find(piece.object.id as string) ??
      (isPage(piece) ? this.findPage(piece as StoredPage) : undefined)
    );
  }

  /** The piece that got the element, wherever it stands by now. */
  private findParent(id: string): StoredPiece {
    const parent = findPlace(this.after, id)?.parent as StoredPiece;
    const now = this.findAgain(parent);
    if (!now) {
      throw new Error(`${parent.object.id} n'existe plus`);
    }
    return now;
  }

  /** Behind the element behind which it was put, or the nearest one before that is still there. */
  private findOrder(id: string): number {
    const siblings = piecesIn(findPlace(this.after, id)?.parent?.object.elements);
    const before = siblings.slice(
      0,
      siblings.findIndex(({ object }) => object.id === id),
    );
    const present = piecesIn(this.findParent(id).object.elements);
    // Matched by id among the present elements; siblings that were deleted or moved elsewhere drop
    // out, and the last one left is the nearest.
    const neighbour = before
      .map((sibling) => present.find(({ object }) => object.id === sibling.object.id))
      .findLast(Boolean);
    // If an element was put behind A and B, B is gone and A has the order 3, it gets 3.1 and so
    // comes before a neighbour at 4. With none left it gets -1, ahead of orders from 0 up.
    return neighbour ? Number(neighbour.object.order ?? 0) + 0.1 : -1;
  }

  private giveFreeRoute({ object }: StoredPage): void {
    const wished = object.route;
    // The page itself is left out by its id, or its own route would count as taken.
    const taken = this.configuration.pages
      .filter((page) => page.object.id !== object.id)
      .map((page) => page.object.route);
    // With `home` and `home-2` taken, the page becomes `home-3`; the number is always added to the
    // wished route, not to the last try.
    for (let number = 2; taken.includes(object.route); number++) {
      object.route = `${wished}-${number}`;
    }
    if (object.route !== wished) {
      this.notices.push(
        `Quelqu'un d'autre a créé la page ${wished} : la vôtre s'appelle ${object.route}`,
      );
    }
  }
}

/**
 * `pageType` comes first because the class can't tell all kinds apart: `setPageKind` gives a
 * `PageModal` the class `PageBasic`.
 */
function kindOf({ class: name, object }: StoredPage): string {
  return (object.pageType as string | undefined) ?? name;
}

function withId(page: StoredPage, id: string | undefined): StoredPage {
  return { ...page, object: { ...page.object, id } };
}

/**
 * Compares text, so another order of keys counts as a difference; `updatePiece` then merely saves
 * the origin once more.
 */
function isSameInheritance(one: StoredPiece, other: StoredPiece): boolean {
  return JSON.stringify(one.object.inheritData) === JSON.stringify(other.object.inheritData);
}
