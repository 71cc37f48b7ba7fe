import { EDITED_TAG } from '#lib/config-management/model/state/edited-tag';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';

/** The tag whose version is loaded; none while it is that of a branch, which servers name differently. */
export function getLaunchedTag(): string | undefined {
  const { tag } = StaticConfig.config;
  const isBranch = tag === EDITED_TAG || tag === StaticOnlineConfig.currentGitBranch;
  return tag && !isBranch ? tag : undefined;
}
