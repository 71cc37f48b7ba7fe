import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import type { EnvironmentFile } from '#lib/shared/environment/installation';

/** An answer with the address that was asked. */
export interface EarlyAnswer<Content> {
  url: string;
  answer: Promise<Content>;
}

/** What the page of a browser asks for while the program is still on its way. */
export interface EarlyAnswers {
  environment: Promise<EnvironmentFile>;
  /** Which version the start will load. Null when it has been told. */
  info?: EarlyAnswer<ConfigInfo> | null;
  version?: EarlyAnswer<ConfigVersion>;
}

declare global {
  // The script that asks comes before the program.
  var earlyAnswers: EarlyAnswers | undefined;
}

/** What a start asked first, and the version that it was told. The next one will probably ask the same. */
export interface FirstRequest {
  url: string;
  commitId?: string;
}

export const FIRST_REQUEST_SETTING = 'app_first_request';

/** Names the kinds of the last start: what ran at launch, and the page that it opened with. */
export const FIRST_KINDS_SETTING = 'app_first_kinds';
