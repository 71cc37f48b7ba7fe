import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import type { ProjectConfiguration } from '#lib/documents/config-document';

type StoredSettings = ProjectConfiguration['globalConfig'];

/** The settings as the designer edits them, in which global variables stay what they are. */
export function decodeSettings(settings: object): ProjectGlobalConfig {
  return StaticDecoder.configDecodeRec<ProjectGlobalConfig>(structuredClone(settings), false);
}

/** The settings with all their defaults, as a save stores them even if nobody has changed anything. */
export function completeSettings(settings: StoredSettings): StoredSettings {
  return decodeSettings(settings).getAttributes() as object as StoredSettings;
}
