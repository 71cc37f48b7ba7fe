import type { ConfigInfo } from '#lib/documents/config-document';
import type { EnvironmentFile } from '#lib/shared/environment/installation';

/** What the page of a browser asks for while the program is still on its way. */
export interface EarlyAnswers {
  environment: Promise<EnvironmentFile>;
  /** Of the configuration, with the address that was asked. */
  info?: { url: string; answer: Promise<ConfigInfo> };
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
