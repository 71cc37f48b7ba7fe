import { inject, NgModule } from '@angular/core';
import { ServiceAccessorService } from '#lib/base/services/service-accessor.service';

/** Creates the services that pieces reach by name. */
@NgModule({})
export class ConfigManagementModule {
  constructor() {
    inject(ServiceAccessorService);
  }
}
