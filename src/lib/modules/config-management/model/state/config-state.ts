import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import type {
  ConfigInfo,
  ConfigVersion,
  GlobalValue,
  PlatformTexts,
  Translations,
} from '#lib/documents/config-document';

/** What is known of the loaded project configuration. */
export interface ConfigState {
  code: string | null;
  tag: string | null;
  configInfo: ConfigInfo | null;
  configVersion: ConfigVersion | null;
  /** With the global variables applied: what the player reads. */
  globalConfigDecoded: ProjectGlobalConfig | null;
  /** Without them: what the designer edits, and where the decoder finds them. */
  globalConfigEdited: ProjectGlobalConfig | null;
  translations: Translations;
  cssString: PlatformTexts;
  globalValues: GlobalValue[];
}
