import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPage,
} from '#lib/documents/config-document';

// The configuration server runs this file as it stands, so it holds nothing but plain TypeScript.

/** The parts that a commit replaces whole. */
const WHOLE_PARTS = ['globalConfig', 'css', 'tests', 'translations', 'assets'] as const;

/**
 * The configuration with the changes of a commit. What did not change is shared with the given
 * configuration, which stays as it is.
 */
export function applyCommit(
  configuration: ProjectConfiguration,
  commit: ImpactedConfig,
): ProjectConfiguration {
  const changed = { ...configuration };
  for (const part of WHOLE_PARTS) {
    if (commit[part] != null) {
      Object.assign(changed, { [part]: commit[part] });
    }
  }
  if (commit.pages || commit.deletedRoutes) {
    changed.pages = applyPages(configuration.pages, commit);
  }
  return changed;
}

/** A changed page takes the place of the page with its route; a new one comes last. */
function applyPages(
  // The first commit of a project may meet an empty document.
  pages: readonly StoredPage[] = [],
  { pages: changedPages, deletedRoutes }: ImpactedConfig,
): StoredPage[] {
  const deleted = new Set(deletedRoutes);
  const result = pages.filter((page) => !deleted.has(page.object.route));
  const positions = new Map(
    result.map((page, index) => [page.object.route, index] as const).reverse(),
  );
  for (const page of changedPages ?? []) {
    const { route } = page.object;
    const position = positions.get(route) ?? result.length;
    positions.set(route, position);
    result[position] = page;
  }
  return result;
}
