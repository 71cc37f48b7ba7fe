import { reComputeOrders } from '#lib/config-management/online/editing/edit-pieces';
import type { ProjectConfiguration } from '#lib/documents/config-document';

/** Whether two configurations make the same application. */
export function isSameConfiguration(
  one: ProjectConfiguration,
  other: ProjectConfiguration,
): boolean {
  return toText(one) === toText(other);
}

function toText(configuration: ProjectConfiguration): string {
  const { globalConfig, pages, tests, translations, css, assets } = tidy(configuration);
  return JSON.stringify([globalConfig, pages, tests, translations, css, assets]);
}

/** What the designer sets by itself makes no difference, nor does the order in which pages were pushed. */
function tidy(configuration: ProjectConfiguration): ProjectConfiguration {
  const pages = structuredClone(configuration.pages).sort((one, other) =>
    one.object.route < other.object.route ? -1 : 1,
  );
  for (const { object } of pages) {
    object.loginProtected ??= true;
    reComputeOrders(object.elements);
  }
  return { ...configuration, pages };
}
