/*
 * Reads and changes the cached versions and their information inside the loading settings, both
 * filed under one key per project and tag. Lookups go through the store's `read`, which gives the
 * live settings. Edits go through `change`, which may run them again on freshly parsed settings,
 * so they depend on nothing but their argument and values prepared beforehand. The order of the
 * keys matters too: when the storage is full, the store drops the first key, counting those of the
 * information before those of the versions.
 */
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';
import type { LoadingSettingsStoreCommon } from './loading-settings-store.common';

// The version of each project and tag that was loaded last, and what the server said of it.

export function findInfo(
  store: LoadingSettingsStoreCommon,
  projectCode: string,
  tag: string,
): ConfigInfo | null {
  const { configsInfos } = store.read();
  if (!configsInfos) {
    console.log('no configInfo available on localStorage');
    return null;
  }
  const info = configsInfos[keyOf(projectCode, tag)];
  if (!info) {
    console.log(
      `Config info ${projectCode}/${tag} not available in localStorage`,
      Object.keys(configsInfos),
    );
    return null;
  }
  // A copy, so that a caller's edits do not reach the store's settings.
  return Clone.deepCloneNoFunctions(info);
}

/** The version itself: who hands it on takes a copy. */
export function findVersion(
  store: LoadingSettingsStoreCommon,
  projectCode: string,
  tag: string,
): ConfigVersion | undefined {
  return store.read().configs?.[keyOf(projectCode, tag)];
}

export function isCurrent(
  store: LoadingSettingsStoreCommon,
  { projectCode, tag, configCommitId, lastLiveId }: ConfigInfo,
): boolean {
  const version = findVersion(store, projectCode, tag);
  // Information with a live id does not count as current, whatever is cached. The commit id must
  // be present, or a missing version and a missing id would match as undefined and the last check
  // would fail on `version`.
  return (
    !lastLiveId &&
    !!configCommitId &&
    version?.configCommitId === configCommitId &&
    // A damaged version has to be fetched again.
    Array.isArray(version.configRaw?.pages)
  );
}

export function keepInfo(
  store: LoadingSettingsStoreCommon,
  info: ConfigInfo,
  asked: Pick<ConfigInfo, 'projectCode' | 'tag'>,
): void {
  // Asked for a/PROD and answered with b/PROD, this gives 'a-PROD' and 'b-PROD', and both must be
  // among the last two keys for the write to be skipped. When both are the same, one last key is
  // enough.
  const keys = [asked, info].map(({ projectCode, tag }) => keyOf(projectCode, tag));
  const { configsInfos = {} } = store.read();
  const text = JSON.stringify(info);
  const newest = Object.keys(configsInfos).slice(-new Set(keys).size);
  // Most loads bring nothing new, and writing takes time.
  if (keys.every((key) => newest.includes(key) && JSON.stringify(configsInfos[key]) === text)) {
    return;
  }
  store.change((settings) => {
    const infos = (settings.configsInfos ??= {});
    for (const key of keys) {
      // Assigning to an existing key would leave it in its old place. Deleting it first moves it
      // to the end, away from the keys that are dropped first.
      delete infos[key];
      infos[key] = JSON.parse(text) as ConfigInfo;
    }
  });
}

export function keepVersion(
  store: LoadingSettingsStoreCommon,
  projectCode: string,
  tag: string,
  version: ConfigVersion,
): void {
  // Copied once and outside the change, so later edits by the caller cannot slip in when the
  // change runs again.
  const kept = Clone.deepCloneNoFunctions(version);
  store.change((settings) => {
    (settings.configs ??= {})[keyOf(projectCode, tag)] = kept;
  });
}

export function forgetVersion(
  store: LoadingSettingsStoreCommon,
  projectCode: string,
  tag: string,
): void {
  const key = keyOf(projectCode, tag);
  // The information goes along with the version. A project and tag that are not cached are no
  // error.
  store.change(({ configs, configsInfos }) => {
    delete configs?.[key];
    delete configsInfos?.[key];
  });
}

function keyOf(projectCode: string, tag: string): string {
  return `${projectCode}-${tag}`;
}
