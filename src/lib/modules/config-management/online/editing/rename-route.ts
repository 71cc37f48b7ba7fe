/*
 * Replaces exact matches of the old route in a deep copy of the pages and settings and returns
 * that copy, so the caller's objects stay unchanged.
 */
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces, isPage } from '#lib/config-management/online/tree/pieces';
import type { ProjectConfiguration } from '#lib/documents/config-document';

/** The pages and the settings, where all that names a page does so by its new route. */
export function renameRoute(
  { pages, globalConfig }: Pick<ProjectConfiguration, 'pages' | 'globalConfig'>,
  before: string,
  after: string,
): Pick<ProjectConfiguration, 'pages' | 'globalConfig'> {
  const renamed = structuredClone({ pages, globalConfig });
  const rename = (route: string) => (route === before ? after : route);
  const renameIn = (values: object, ...names: string[]) => {
    const record = values as Record<string, unknown>;
    for (const name of names) {
      const value = record[name];
      // A list has its matching entries replaced one by one. A single value must match whole, so
      // 'former' stays when 'form' is renamed.
      if (Array.isArray(value)) {
        record[name] = value.map(rename);
      } else if (value === before) {
        record[name] = after;
      }
    }
  };
  for (const piece of collectPieces(ConfigBrowserService.inheritPerimeter(renamed))) {
    renameIn(piece.object, 'restricPages', 'backButtonRestricPages');
    // A page keeps its own route here; only the other pieces point to a page with theirs.
    if (!isPage(piece)) {
      renameIn(piece.object, 'route');
    }
  }
  const { object } = renamed.globalConfig;
  // With launchPageEvalute set, launchPage isn't taken for a plain route and stays as it is.
  renameIn(object, 'loginPage', ...(object.launchPageEvalute ? [] : ['launchPage']));
  for (const { pageGroups } of object.transitionManager?.object.flows ?? []) {
    pageGroups.forEach((group) => renameIn(group, 'routes'));
  }
  return renamed;
}
