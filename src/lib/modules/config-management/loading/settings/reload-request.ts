/*
 * Turns a reload request into a record that later loads follow. A permanent redirection goes into
 * the stored loading settings, while the other kinds change only the record of the next load,
 * which lives in the process. The checks come before either change, so a refused request leaves
 * both as they were.
 */
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { changeLoading } from './change-loading';
import type { LoadingSettingsStoreCommon } from './loading-settings-store.common';
import { changeNextLoading } from './next-loading';
import type { LoadTarget } from './next-loading';

/** What a reload request changes of the loads to come. */
type ReloadRecordKind =
  | 'permanentRedirection'
  | 'nextLoadCommitRedirection'
  | 'nextLoadTagRedirection'
  | 'nextLoadConfigRedirection'
  | 'nextLoadLiveRedirection';

/**
 * The position gives each value its meaning, so values left out in the middle need null or
 * undefined.
 */
export type ReloadRequest = [
  kind: ReloadRecordKind,
  code?: string | null,
  tag?: string | null,
  commitId?: string | null,
  restore?: boolean,
  permanentCode?: string | null,
  permanentTag?: string | null,
];

/** Records a reload request. Fails, and changes nothing, when its arguments do not go together. */
export function recordReload(
  store: LoadingSettingsStoreCommon,
  [
    kind,
    code = null,
    tag = null,
    commitId,
    restore = false,
    permanentCode = null,
    permanentTag,
  ]: ReloadRequest,
): void {
  // Only null or undefined counts as absent here: an empty permanent code still excludes a
  // redirection code and restoring.
  if (permanentCode !== null) {
    if (code !== null) {
      throw new Error('cannot have a permanentRedirection AND a redirection for next loading');
    }
    if (restore) {
      throw new Error('cannot have a permanentRedirection AND a current state restoring');
    }
  }
  if (restore && code === null) {
    throw new Error('cannot have a current state restoring whithout a redirection code');
  }
  if (kind === 'permanentRedirection' && permanentCode) {
    changeLoading(store, {
      permanentRedirection: { code: permanentCode, tag: permanentTag ?? '' },
    });
    return;
  }
  // The tag is required for every kind that gets here, though only the "prod" target carries it.
  // Empty texts are refused too.
  if (!code || !tag) {
    console.error(`Code and tag have to be defined. code: ${code}, tag ${tag}`);
    throw new Error('Code and tag have to be defined');
  }
  const redirecTo = redirectionsTo(code, tag, commitId)[kind];
  // For 'nextLoadTagRedirection' with 'shop' and 'PROD', the target is { type: 'prod',
  // projectCode: 'shop', tag: 'PROD' }. Without a target, as for a commit request that has no
  // commitId, the one recorded before stays.
  changeNextLoading({ restoreFromCurrentState: restore, ...(redirecTo && { redirecTo }) });
}

/** What each kind of request has the next load fetch. */
function redirectionsTo(
  projectCode: string,
  tag: string,
  commitId: string | null | undefined,
): Partial<Record<ReloadRecordKind, LoadTarget | null>> {
  return {
    nextLoadCommitRedirection: commitId ? { type: 'specificCommit', projectCode, commitId } : null,
    nextLoadTagRedirection: { type: 'prod', projectCode, tag },
    nextLoadConfigRedirection: { type: 'config', projectCode },
    nextLoadLiveRedirection: { type: 'live', projectCode, liveCode: StaticOnlineConfig.liveCode },
  };
}
