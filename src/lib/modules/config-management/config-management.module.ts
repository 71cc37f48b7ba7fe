/*
 * Has Angular create ServiceAccessorService together with this module, and provides the two
 * configuration services.
 */
import { inject, NgModule } from '@angular/core';
import { ServiceAccessorService } from '#lib/config-management/named-services/service-accessor.service';
import { ConfigBrowserService } from './browser/config-browser.service';
import { ConfigControllerService } from './browser/config-controller.service';

/** Creates the services that pieces reach by name. */
@NgModule({ providers: [ConfigBrowserService, ConfigControllerService] })
export class ConfigManagementModule {
  constructor() {
    // The instance isn't kept: asking for it is enough to have it built.
    inject(ServiceAccessorService);
  }
}
