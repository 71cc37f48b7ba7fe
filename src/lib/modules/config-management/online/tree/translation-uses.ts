/*
 * Finds the pieces on the current pages that show a given translation key. The browser service
 * walks the pages and asks a test function about the pieces it meets, and the matches gather in an
 * array that is passed in.
 */
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredPiece } from '#lib/documents/config-document';
import { TranslationValueManager } from '#variant/shared/decorators/translation-value-manager';
import { ConfigBrowserService } from './config-browser.service';

/** The pieces of the pages that use the translation key, but for those with the given ids. */
export function findElementsUsingTranslation(
  translationName: string,
  compIdToExclude: readonly string[],
): StoredPiece[] {
  const found: StoredPiece[] = [];
  ConfigBrowserService.recursiveFindElements(
    StaticConfig.pagesRow,
    translationName,
    found,
    (piece, key) => usesTranslation(piece, key) && !compIdToExclude.includes(piece.object.id ?? ''),
  );
  return found;
}

/**
 * The whole value has to equal the key. The properties of the two abstract definitions are asked
 * for whatever the class of the piece.
 */
function usesTranslation(piece: StoredPiece, key: string): boolean {
  return TranslationValueManager.getTranslationProperties([
    StaticDecoder.getClassName(piece.class),
    'QuestionDefinitionAbstract',
    'ButtonDefinitionAbstract',
  ]).some((property) => piece.object[property] === key);
}
