import { forEachChild, getOrigin, piecesIn } from '#lib/config-management/online/tree/pieces';
import type { ProjectConfiguration, StoredPage, StoredPiece } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';
import { createImpactedElements } from './impacted-elements';

/** Where a piece stands: in a property, alone or in a list. */
interface Place {
  piece: StoredPiece;
  holder: Record<string, unknown>;
  property: string;
  /** The piece around it. Pages and the global settings stand in the configuration itself. */
  parent?: Place;
}

/**
 * A configuration that an edit changes, and what the edit touched. The given configuration stays as it
 * is: a page is copied before its first change, and the others are shared.
 */
export class ConfigurationDraft {
  readonly impactedElements = createImpactedElements();
  readonly configuration: ProjectConfiguration;

  private readonly places = new Map<string, Place>();
  /** The ids of the pieces that follow an origin, by its id. Some may have left it since. */
  private readonly followers = new Map<string, Set<string>>();
  private readonly removedIds = new Set<string>();
  /** Pages and settings that the given configuration does not share. */
  private readonly ownRoots = new Set<object>();

  constructor(configuration: ProjectConfiguration) {
    this.configuration = { ...configuration };
    configuration.pages.forEach((page) => this.index(this.placeOfRoot(page, 'pages')));
    this.index(this.placeOfRoot(configuration.globalConfig, 'globalConfig'));
  }

  /** The piece of that id, to read. */
  find(id: string | null | undefined): StoredPiece | undefined {
    return this.places.get(id ?? '')?.piece;
  }

  /** The piece of that id, to change. Fails when there is none. */
  edit(id: string): StoredPiece {
    return this.own(id).piece;
  }

  /** The piece and those around it, from inside out. */
  lineage(id: string | null | undefined): StoredPiece[] {
    const pieces: StoredPiece[] = [];
    for (let place = this.places.get(id ?? ''); place; place = place.parent) {
      pieces.push(place.piece);
    }
    return pieces;
  }

  /** The ids of the pieces that follow an origin. */
  targetsOf(originId: string): string[] {
    const followers = this.followers.get(originId) ?? [];
    return [...followers].filter((id) => getOrigin(this.find(id)) === originId);
  }

  /** The ids of the pieces whose origin this edit took away, or made follow another one. */
  lostTargets(): string[] {
    const lostOrigins = [...this.removedIds].filter(
      (id) => !this.places.has(id) || getOrigin(this.find(id)),
    );
    return lostOrigins.flatMap((id) => this.targetsOf(id));
  }

  /** Adds a piece to a property of another one: at the end of its list, or alone in place of the one there. */
  add(parentId: string, property: string, piece: StoredPiece, toList: boolean): void {
    const parent = this.own(parentId);
    const { object } = parent.piece;
    const held = piecesIn(object[property]);
    object[property] = toList ? [...held, piece] : piece;
    if (!toList) {
      held.forEach((old) => this.forget(old));
    }
    this.index({ piece, holder: object, property, parent });
  }

  /** Puts a piece where the one of that id stands. */
  replace(id: string, piece: StoredPiece): void {
    this.exchange(this.own(id), piece);
  }

  remove(id: string): void {
    this.exchange(this.own(id));
  }

  addPage(page: StoredPage): void {
    this.configuration.pages = [...this.configuration.pages, page];
    this.index(this.placeOfRoot(page, 'pages'));
    this.takeRoot(page);
  }

  /** Puts a page where those of a route stand. */
  replacePages(route: string, page: StoredPage): void {
    this.pagesOf(route).forEach((old) => this.exchange(old, page));
    this.takeRoot(page);
    if (page.object.route !== route) {
      addOnce(this.impactedElements.deletedRoutes, route);
    }
  }

  removePages(route: string): void {
    this.pagesOf(route).forEach((old) => this.exchange(old));
    addOnce(this.impactedElements.deletedRoutes, route);
  }

  replaceGlobalConfig(globalConfig: ProjectConfiguration['globalConfig']): void {
    const old = this.placeOfRoot(this.configuration.globalConfig, 'globalConfig');
    this.exchange(old, globalConfig as object as StoredPiece);
    this.takeRoot(globalConfig);
  }

  /** Where the piece of that id stands, on a page that may be changed. */
  private own(id: string): Place {
    const place = this.places.get(id);
    if (!place) {
      throw new Error(`Element with id ${id} is not found`);
    }
    const root = rootOf(place);
    if (this.ownRoots.has(root.piece)) {
      return place;
    }
    const copy = Clone.deepCloneNoFunctions(root.piece);
    this.exchange(root, copy);
    this.takeRoot(copy);
    return this.places.get(id) as Place;
  }

  /** Notes a page, or the global settings, as changed by this edit. */
  private takeRoot(root: object): void {
    this.ownRoots.add(root);
    if (root === this.configuration.globalConfig) {
      this.impactedElements.globalConfig = true;
    } else {
      addOnce(this.impactedElements.routes, (root as StoredPage).object.route);
    }
  }

  private placeOfRoot(root: object, property: 'pages' | 'globalConfig'): Place {
    const holder = this.configuration as object as Place['holder'];
    return { piece: root as StoredPiece, holder, property };
  }

  private pagesOf(route: string): Place[] {
    return this.configuration.pages
      .filter((page) => page.object.route === route)
      .map((page) => this.placeOfRoot(page, 'pages'));
  }

  private exchange(place: Place, piece?: StoredPiece): void {
    const { holder, property } = place;
    const held = holder[property];
    holder[property] = Array.isArray(held)
      ? held.flatMap((each) => (each === place.piece ? (piece ?? []) : [each]))
      : piece;
    this.forget(place.piece);
    if (piece) {
      this.index({ ...place, piece });
    }
  }

  private index(place: Place): void {
    const { piece } = place;
    const { id } = piece.object;
    // Of pieces with the same id the first counts.
    if (id && !this.places.has(id)) {
      this.places.set(id, place);
      const origin = getOrigin(piece);
      if (origin) {
        this.followers.set(origin, (this.followers.get(origin) ?? new Set()).add(id));
      }
    }
    forEachChild(piece, (child, property) =>
      this.index({ piece: child, holder: piece.object, property, parent: place }),
    );
  }

  private forget(piece: StoredPiece): void {
    const { id } = piece.object;
    if (id && this.places.get(id)?.piece === piece) {
      this.places.delete(id);
      this.removedIds.add(id);
    }
    forEachChild(piece, (child) => this.forget(child));
  }
}

function rootOf(place: Place): Place {
  return place.parent ? rootOf(place.parent) : place;
}

function addOnce(routes: string[], route: string): void {
  if (!routes.includes(route)) {
    routes.push(route);
  }
}
