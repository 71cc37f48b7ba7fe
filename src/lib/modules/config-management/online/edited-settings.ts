import { decodeSettings } from '#lib/config-management/online/editing/complete-settings';
import { mergeChanges } from '#lib/config-management/online/editing/merge-changes';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';

type StoredSettings = ProjectConfiguration['globalConfig'];

/**
 * Gives the settings that the designer is editing what another edit has just stored. Otherwise their next
 * save would undo it. What he has changed in them stays.
 */
export function refreshEditedSettings(before: StoredSettings, now: StoredSettings): void {
  const [opened, edited] = [decodeSettings(before), StaticConfig.globalConfigEdited].map(
    (settings) => settings.getAttributes(),
  );
  const merged = mergeChanges(now as object as StoredPiece, opened, edited);
  StaticConfig.config.globalConfigEdited = decodeSettings(merged);
}
