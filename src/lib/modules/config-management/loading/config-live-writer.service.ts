/*
 * Exchanges the raw configuration inside the loaded version object, which itself stays in place
 * with its other fields; when no version is loaded, the call does nothing.
 */
import { Injectable } from '@angular/core';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

/** Puts what a designer changed into the running configuration. */
@Injectable({ providedIn: 'root' })
export class ConfigLiveWriterService {
  replaceWholeConfig(configRaw: ProjectConfiguration): void {
    const { configVersion } = StaticConfig.config;
    if (configVersion) {
      configVersion.configRaw = configRaw;
    }
  }
}
