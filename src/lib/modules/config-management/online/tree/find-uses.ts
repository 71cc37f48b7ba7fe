import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { ConfigBrowserService } from './config-browser.service';
import { collectPieces, isPage } from './pieces';

const MOST_NAMED = 6;

/** What names a page by its route, in words: links and other pieces, flows, settings. */
export function findPageUses(configuration: ProjectConfiguration, route: string): string[] {
  const { launchPage, launchPageEvalute, loginPage, transitionManager } =
    configuration.globalConfig.object;
  const flows = transitionManager?.object.flows ?? [];
  return [
    ...(launchPage === route && !launchPageEvalute ? ['« Launch page »'] : []),
    ...(loginPage === route ? ['« Login page »'] : []),
    ...flows
      .filter(({ pageGroups }) => pageGroups.some(({ routes }) => [routes].flat().includes(route)))
      .map(({ name }) => `le flux « ${name} »`),
    ...findPieces(configuration, (piece) => {
      const { route: own, restricPages, backButtonRestricPages } = piece.object;
      const named = [isPage(piece) ? [] : own, restricPages, backButtonRestricPages].flat();
      return named.includes(route);
    }),
  ];
}

/** What reads or fills a table of the local database. */
export function findTableUses(configuration: ProjectConfiguration, table: string): string[] {
  return findPieces(configuration, ({ class: kind, object }) => {
    const { database, multipleTable, name } = object as {
      database?: unknown;
      multipleTable?: { databaseNme: string }[] | null;
      name?: unknown;
    };
    return (
      database === table ||
      (kind === 'SyncTable' && name === table && object.enabled !== false) ||
      !!multipleTable?.some(({ databaseNme }) => databaseNme === table)
    );
  });
}

/** The pictures and backgrounds that show an asset. Expressions know it by its name. */
export function findAssetUses(configuration: ProjectConfiguration, assetName: string): string[] {
  const name = configuration.assets?.find((asset) => asset.assetName === assetName)?.name;
  return findPieces(
    configuration,
    ({ object }) =>
      object.asset === assetName || (!!name && String(object.evalAsset).includes(name)),
  );
}

/** The labels and buttons that still say what new ones do. */
export function findNewTexts(configuration: ProjectConfiguration): string[] {
  return findPieces(configuration, ({ object }) =>
    /^Texte (label|bouton) à définir$/.test(object.text as string),
  );
}

/** The first uses, and how many more there are. */
export function listUses(uses: readonly string[]): string {
  const others = uses.length - MOST_NAMED;
  const rest = others > 0 ? [others > 1 ? `${others} autres` : '1 autre'] : [];
  return [...uses.slice(0, MOST_NAMED), ...rest].join(', ');
}

/** Names these pieces and their pages, in words. */
export function findPieces(
  configuration: ProjectConfiguration,
  isUse: (piece: StoredPiece) => boolean,
): string[] {
  return ConfigBrowserService.inheritPerimeter(configuration).flatMap((root) => {
    const [whole, ...inner] = collectPieces(root);
    const place = whole && isPage(whole) ? (whole.object.route as string) : 'Config globale';
    return [whole, ...inner]
      .filter((piece) => piece && isUse(piece))
      .map(({ object }) => `${object.id} (${place})`);
  });
}
