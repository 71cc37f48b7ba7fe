import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { mergeChanges } from '#lib/config-management/editing/merge-changes';
import type { ProjectGlobalConfig } from '#lib/config-management/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';

type StoredSettings = ProjectConfiguration['globalConfig'];

/**
 * Gives the settings that the designer is editing what another edit has just stored. Otherwise their next
 * save would undo it. What he has changed in them stays.
 */
export function refreshEditedSettings(before: StoredSettings, now: StoredSettings): void {
  const [opened, edited] = [decode(before), StaticConfig.globalConfigEdited].map((settings) =>
    settings.getAttributes(),
  );
  const merged = mergeChanges(now as object as StoredPiece, opened, edited);
  StaticConfig.config.globalConfigEdited = decode(merged);
}

/** The settings as a save of the unchanged ones would store them. */
export function toEditedForm(settings: StoredSettings): StoredSettings {
  return decode(settings).getAttributes() as object as StoredSettings;
}

function decode(settings: object): ProjectGlobalConfig {
  return StaticDecoder.configDecodeRec<ProjectGlobalConfig>(structuredClone(settings), false);
}
