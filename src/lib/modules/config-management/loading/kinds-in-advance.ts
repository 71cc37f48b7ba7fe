import { findKinds, loadKinds } from '#lib/config-management/decoder/load-kinds';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { StoredPage } from '#lib/documents/config-document';
import { fetchExpressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { Config } from '#lib/shared/config';
import { fetchSqlStatements } from '#lib/storage/database/sql-statements';
import { platform } from '#platform';

/** Names the kinds on the page that the last start opened with. */
const SETTING = 'app_first_kinds';

/** Asks for what the first page will probably show, while its configuration is still on the way. */
export function fetchKindsOfLastStart(): void {
  const names = (platform.settings.get(SETTING) ?? '').split(',');
  loadKinds(names.map((name) => ({ class: name }))).subscribe();
}

/** Notes what the first page shows, and fetches the rest behind it: the network may go at any time. */
export function fetchOtherKinds(firstPage: StoredPage): void {
  platform.settings.set(SETTING, [...findKinds(firstPage)].join());
  loadKinds(StaticConfig.pagesRow).subscribe();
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
