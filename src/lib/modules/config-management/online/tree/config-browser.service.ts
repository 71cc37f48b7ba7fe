import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ProjectConfiguration, StoredPage, StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import { isStoredPiece } from './pieces';

/** Whether a search ends at the first piece that matches. */
export type SearchMode = 'OneConfigPiece' | 'MultipleConfigPiece';

/** Where a search starts: stored pieces, or one. Anything else in a list is passed over. */
export type SearchRoots = readonly unknown[] | StoredPiece;

/** Answers a true value for the pieces that are searched. */
export type PieceMatcher<Search = unknown> = (piece: StoredPiece, search: Search) => unknown;

/**
 * Told of each match: the piece, the list that holds it, its key there (none when it stands alone in
 * a property), its path from the roots, and the piece and property that hold it (none at the roots).
 */
export type PieceCallback = (
  piece: StoredPiece,
  holder: unknown[],
  key: string | undefined,
  path: string[],
  parent: StoredPiece | undefined,
  parentProperty: string | undefined,
) => void;

/** The parts of a configuration that hold pieces. */
export type InheritPerimeter = Pick<ProjectConfiguration, 'pages' | 'globalConfig'>;

/** Finds pieces inside the stored configuration, without decoding it. */
export class ConfigBrowserService {
  /** The first match, a piece before those below it. Without a matcher, the piece of that id. */
  static recursiveFindElement<Search>(
    roots: SearchRoots,
    search: Search,
    matcher?: PieceMatcher<Search>,
    callback?: PieceCallback,
  ): StoredPiece | undefined {
    return this.recursiveSearch('OneConfigPiece', roots, search, [], matcher, callback);
  }

  /** Appends every match to the found pieces. */
  static recursiveFindElements<Search>(
    roots: SearchRoots,
    search: Search,
    found: StoredPiece[],
    matcher?: PieceMatcher<Search>,
    callback?: PieceCallback,
  ): void {
    this.recursiveSearch('MultipleConfigPiece', roots, search, found, matcher, callback);
  }

  static recursiveSearch<Search>(
    mode: SearchMode,
    roots: SearchRoots,
    search: Search,
    found: StoredPiece[],
    matcher: PieceMatcher<Search> = hasId,
    callback?: PieceCallback,
    basePath: readonly string[] = [],
    parent?: StoredPiece,
    parentProperty?: string,
  ): StoredPiece | undefined {
    const isList = Array.isArray(roots);
    const holder: unknown[] = isList ? roots : [roots];
    const length = holder.length;
    for (let index = 0; index < length; index++) {
      const piece = holder[index];
      if (!isStoredPiece(piece)) {
        continue;
      }
      const properties = PropertyManager.getConfigPiecePropertiesForClassWithExtension(
        StaticDecoder.getClassName(piece.class),
      );
      const key = isList ? String(index) : undefined;
      const path = key === undefined ? [...basePath] : [...basePath, key];
      if (matcher(piece, search)) {
        callback?.(piece, holder, key, path, parent, parentProperty);
        if (mode === 'OneConfigPiece') {
          return piece;
        }
        found.push(piece);
      }
      for (const property of properties) {
        // The callback may have put other pieces here.
        const children = piece.object[property] as SearchRoots | undefined;
        const match =
          children &&
          this.recursiveSearch(
            mode,
            children,
            search,
            found,
            matcher,
            callback,
            [...path, 'object', property],
            piece,
            property,
          );
        if (match) {
          return match;
        }
      }
    }
    return undefined;
  }

  /** The pieces that may inherit from each other: the pages, then the global action list. */
  static inheritPerimeter(
    { pages, globalConfig }: InheritPerimeter = StaticConfig.getWholeConfig(),
  ): unknown[] {
    return [...pages, globalConfig.object.actionList];
  }

  static getConfigPieceById(id: string): StoredPiece | undefined {
    return this.recursiveFindElement(this.inheritPerimeter(), id);
  }

  /** Fails when there is no such page. */
  static getConfigPieceByIdAndPage(id: string, route: string): StoredPiece | undefined {
    const page = this.getPage(route);
    if (!page) {
      throw new Error(`Page ${route} not found`);
    }
    return this.recursiveFindElement(page, id);
  }

  static getPage(route: string): StoredPage | undefined {
    return this.getPageFromGivenPages(StaticConfig.pagesRow, route);
  }

  static getPageFromGivenPages(
    pages: readonly StoredPage[],
    route: string,
  ): StoredPage | undefined {
    return pages.find((page) => page.object.route === route);
  }

  /** The index as it stands in paths, or -1. */
  static getPageIndex(pages: readonly StoredPage[], route: string): string | -1 {
    const index = pages.findIndex((page) => page.object.route === route);
    return index < 0 ? -1 : String(index);
  }

  /** The page that holds the piece, or "globalConfig" for a piece of the global action list. */
  static getPageFromConfigPiece(id: string): StoredPage | 'globalConfig' | undefined {
    const page = StaticConfig.pagesRow.find((each) => this.recursiveFindElement(each, id));
    if (page) {
      return page;
    }
    const { actionList } = StaticConfig.globalConfigRaw.object;
    return this.recursiveFindElement([actionList], id) && 'globalConfig';
  }

  /** The inheritance origins among the piece and all below it; with false, all of them. */
  static getElementChildren(piece: StoredPiece, onlyOrigins = true): StoredPiece[] {
    const children: StoredPiece[] = [];
    this.recursiveFindElements([piece], undefined, children, (child) =>
      onlyOrigins ? child.object.inheritData?.isOrigin : true,
    );
    return children;
  }

  /** The value at the end of a path that a search reported. */
  static getSubObjetWithPath(root: unknown, path: readonly string[]): unknown {
    return path.reduce<unknown>(
      (value, key) => (value as Record<string, unknown> | null | undefined)?.[key],
      root,
    );
  }
}

function hasId(piece: StoredPiece, id: unknown): boolean {
  return piece.object.id === id;
}
