import { platform } from '#platform';
import { ENVIRONMENT_SETTING } from './build-environment';
import type { StoredEnvironment } from './build-environment';
import { EnvironmentLoaderCommon } from './environment-loader.common';

export class EnvironmentLoader extends EnvironmentLoaderCommon {
  /** Takes the environment that the host page stored; without one the built-in environment stays. */
  static loadEnvironnement(): void {
    const stored = platform.settings.get(ENVIRONMENT_SETTING);
    if (stored !== null) {
      EnvironmentLoaderCommon.env = (JSON.parse(stored) as StoredEnvironment).environment;
    }
  }
}
