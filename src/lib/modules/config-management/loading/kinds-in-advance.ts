import {
  findKinds,
  loadElements,
  loadKinds,
} from '#lib/config-management/model/decoder/load-kinds';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ProjectConfiguration, StoredPage } from '#lib/documents/config-document';
import {
  expressionLibraries,
  fetchExpressionLibraries,
} from '#lib/dynamic/expressions/expression-libraries';
import { Config } from '#lib/shared/config';
import { fetchSqlStatements } from '#lib/storage/database/sql-statements';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { platform } from '#platform';
import { FIRST_KINDS_SETTING } from './early-answers';

/** Stands among the kinds when the expressions of the project need their libraries. */
const LIBRARIES = 'libraries';

/** Asks for what the start will probably need, while it waits to hear of a new configuration. */
export function fetchKindsOfLastStart(): void {
  const names = (platform.settings.get(FIRST_KINDS_SETTING) ?? '').split(',');
  if (names.includes(LIBRARIES)) {
    // The start asks again, and says what is missing.
    fetchExpressionLibraries().catch(() => null);
  }
  loadKinds(names.map((name) => ({ class: name }))).subscribe();
  // The first start knows no last one, but the configuration may be there before it is asked for.
  globalThis.earlyAnswers?.version?.answer.then(
    ({ configRaw }) => fetchKindsOfStart(configRaw),
    () => null,
  );
}

/** Asks for what the start will need of a configuration that has just arrived, whole or not. */
export function fetchKindsOfStart({ globalConfig, pages }: Partial<ProjectConfiguration>): void {
  const { actionList, launchPage } = globalConfig?.object ?? {};
  const firstPage = [pages].flat().find((page) => page?.object?.route === launchPage);
  loadKinds(actionList).subscribe();
  loadElements(findKinds(firstPage)).subscribe();
}

/** Notes for the next start what this one needed: what ran at launch, and its first page. */
export function noteKindsOfStart(firstPage: StoredPage): void {
  const { actionList } = StaticConfig.globalConfigRaw.object;
  const elements = [...findKinds(firstPage)].filter((kind) =>
    StaticDecoder.elementDeclarations.some((entry) => entry?.name === kind),
  );
  const libraries = expressionLibraries.rxjs ? [LIBRARIES] : [];
  const kinds = new Set([...findKinds(actionList), ...elements, ...libraries]);
  platform.settings.set(FIRST_KINDS_SETTING, [...kinds].join());
}

/** Fetches all that the project names, behind its first page: the network may go at any time. */
export function fetchOtherKinds(): void {
  loadKinds(StaticConfig.pagesRow).subscribe();
  void import('#lib/shared/utils/double-tap').then(({ doubleTap }) => doubleTap.start());
  void import('#lib/dynamic/navigation/scroll-place');
  void import('#lib/dynamic/navigation/storage-end').then((module) => module.reloadAtStorageEnd());
  // The icons of forms.
  document.fonts?.forEach((font) => void font.load());
  const { databaseManager, cognitoIdentity } = StaticConfig.config.globalConfigDecoded ?? {};
  if (Object.keys(databaseManager?.tables ?? {}).length > 0) {
    void fetchSqlStatements();
  }
  if (cognitoIdentity?.clientId) {
    // Without it, nobody knows a user who is still signed in.
    import('#lib/authentication/user-pool').catch(() => null);
  }
  // A designer may add an expression at any time, here or for a phone that follows him.
  if (Config.IS_MOBILE_NATIVE || EnvironmentLoader.env.configDisplay) {
    void fetchExpressionLibraries();
  }
}
