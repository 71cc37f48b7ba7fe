import { platform } from '#platform';
import { ENVIRONMENT_SETTING } from './build-environment';
import type { StoredEnvironment } from './build-environment';
import { EnvironmentLoaderCommon } from './environment-loader.common';

export class EnvironmentLoader extends EnvironmentLoaderCommon {
  /** Takes the environment that the shell stored just before; fails when there is none. */
  static loadEnvironnement(): void {
    const stored = platform.settings.get(ENVIRONMENT_SETTING);
    if (stored === null) {
      throw new Error('No environment in the settings: the shell has to store it first');
    }
    EnvironmentLoaderCommon.env = (JSON.parse(stored) as StoredEnvironment).environment;
  }
}
