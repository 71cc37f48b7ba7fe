import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredPiece } from '#lib/documents/config-document';
import { StyleValueManager } from '#variant/shared/decorators/style-value-manager';
import { ConfigBrowserService } from './config-browser.service';
import type { PieceCallback, SearchRoots } from './config-browser.service';

/** Limits a search to pieces of these definition classes. */
export interface ConfigPieceFilter {
  pieceNames?: string[];
}

/** A piece that uses a style class. */
export interface StyleClassUse {
  className: string;
  element: StoredPiece;
  /** The properties that name the class. */
  properties: string[];
  /** From the list of pages. */
  path: string[];
}

/** Where the pages use the style class, or every class they name. */
export function findElementsAndPathUsingStyleClass(
  styleClass?: string | null,
  filter?: ConfigPieceFilter,
  pages: SearchRoots = StaticConfig.pagesRow,
): StyleClassUse[] {
  const uses: StyleClassUse[] = [];
  const collect: PieceCallback = (element, _holder, _key, path) => {
    const pieceName = StaticDecoder.getClassName(element.class);
    if (filter?.pieceNames && !filter.pieceNames.includes(pieceName)) {
      return;
    }
    for (const [className, properties] of getStyleClasses(element, pieceName)) {
      if (styleClass == null || className === styleClass) {
        uses.push({ className, element, properties, path: [...path] });
      }
    }
  };
  ConfigBrowserService.recursiveFindElements(pages, undefined, [], () => true, collect);
  return uses;
}

/** The style classes that the piece names, each with the properties that name it. */
function getStyleClasses(piece: StoredPiece, className: string): Map<string, string[]> {
  const properties = new Map<string, string[]>();
  for (const property of StyleValueManager.getStylePropertiesForClassWithExtension(className)) {
    const value = piece.object[property];
    for (const styleClass of value ? String(value).split(' ') : []) {
      properties.set(styleClass, [...(properties.get(styleClass) ?? []), property]);
    }
  }
  return properties;
}
