import type { StoredCognitoIdentity } from '#lib/documents/config-document';
import { platform } from '#platform';
import type { BuildEnvironment } from './build-environment';

/** What an installation sets beside the environment. */
export interface Installation {
  /** Addresses the live slots of the projects: eight lower-case letters and digits. */
  liveCode?: string;
  /** Where the user pools are; the provider's own address when absent. */
  identityEndpoint?: string;
  /** The user pool of the designers. */
  designerPool?: StoredCognitoIdentity;
  /** The cloud provider's console, which shows the repositories of the projects. */
  consoleAddress?: string;
  consoleRegion?: string;
  /** The console's page of a log group, up to the name of the group. */
  logConsoleAddress?: string;
  /** The public key that the code packages of the phone are checked with, as Base64. */
  packageKey?: string;
  /** The phone's shell adds it: by it the configuration server chooses what this application can run. */
  versionCode?: number;
}

/** The file `environment.json`, which each host finds beside its page. */
export type EnvironmentFile = BuildEnvironment & { installation?: Installation };

const SETTING = 'app_installation';

/** Hands the installation to the library, which may come from another package than the host. */
export function storeInstallation(installation: Installation): void {
  platform.settings.set(SETTING, JSON.stringify(installation));
}

export function readInstallation(): Installation {
  return JSON.parse(platform.settings.get(SETTING) ?? '{}') as Installation;
}
