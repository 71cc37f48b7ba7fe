import { findKinds, loadKinds } from '#lib/config-management/decoder/load-kinds';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { ProjectConfiguration, StoredPage } from '#lib/documents/config-document';
import { fetchExpressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { Config } from '#lib/shared/config';
import { fetchSqlStatements } from '#lib/storage/database/sql-statements';
import { platform } from '#platform';
import { FIRST_KINDS_SETTING } from './early-answers';

/** Asks for what the first page will probably show, while its configuration is still on the way. */
export function fetchKindsOfLastStart(): void {
  const names = (platform.settings.get(FIRST_KINDS_SETTING) ?? '').split(',');
  loadKinds(names.map((name) => ({ class: name }))).subscribe();
}

/** Asks for what the start will need of a configuration that has just arrived, whole or not. */
export function fetchKindsOfStart({ globalConfig, pages }: Partial<ProjectConfiguration>): void {
  const { actionList, launchPage } = globalConfig?.object ?? {};
  const firstPage = pages?.find((page) => page.object.route === launchPage);
  loadKinds([actionList, firstPage]).subscribe();
}

/** Notes what the first page shows, and fetches the rest behind it: the network may go at any time. */
export function fetchOtherKinds(firstPage: StoredPage): void {
  const { actionList } = StaticConfig.globalConfigRaw.object;
  platform.settings.set(FIRST_KINDS_SETTING, [...findKinds([actionList, firstPage])].join());
  loadKinds(StaticConfig.pagesRow).subscribe();
  // The icons of forms.
  document.fonts?.forEach((font) => void font.load());
  if (
    Object.keys(StaticConfig.config.globalConfigDecoded?.databaseManager?.tables ?? {}).length > 0
  ) {
    void fetchSqlStatements();
  }
  // A phone may follow a designer who adds an expression at any time.
  if (Config.IS_MOBILE_NATIVE) {
    void fetchExpressionLibraries();
  }
}
