import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPage,
} from '#lib/documents/config-document';

/** What a commit changes as a whole: one page by its route, or everything of another kind. */
export type CommitPart = `page ${string}` | Exclude<keyof ProjectConfiguration, 'pages'>;

const PAGE = 'page ';

export function partsOf({ pages, deletedRoutes, ...others }: ImpactedConfig): CommitPart[] {
  const routes = [...(pages ?? []).map((page) => page.object.route), ...(deletedRoutes ?? [])];
  const parts = Object.entries(others).filter(([, content]) => content != null);
  return [
    ...new Set([
      ...parts.map(([name]) => name as CommitPart),
      ...routes.map((route): CommitPart => `${PAGE}${route}`),
    ]),
  ];
}

/** The content of a part; nothing for a page that is not there. */
export function contentOf(
  configuration: Partial<ProjectConfiguration> | ImpactedConfig,
  part: CommitPart,
): unknown {
  if (!part.startsWith(PAGE)) {
    return configuration[part as Exclude<CommitPart, `page ${string}`>];
  }
  const route = part.slice(PAGE.length);
  return configuration.pages?.find((page) => page.object.route === route);
}

/** The same changes with another content of a part; without the part when there is no content any more. */
export function withPart(
  changes: ImpactedConfig,
  part: CommitPart,
  content: unknown,
): ImpactedConfig {
  if (!part.startsWith(PAGE)) {
    return { ...changes, [part]: content };
  }
  const route = part.slice(PAGE.length);
  const others = changes.pages?.filter((page) => page.object.route !== route);
  const deletedRoutes = changes.deletedRoutes?.filter((deleted) => deleted !== route);
  const changed = {
    ...changes,
    pages: content ? [...(others ?? []), content as StoredPage] : others,
  };
  return { ...changed, ...(deletedRoutes && { deletedRoutes }) };
}
