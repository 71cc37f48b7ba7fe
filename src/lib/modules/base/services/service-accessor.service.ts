import { inject, Injectable, Injector } from '@angular/core';
import type { ServiceName } from '#lib/shared/named-services/named-services';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { SERVICES } from '#variant/base/services/services';

/** Creates the named services, and hands them to those that nobody injects services into. */
@Injectable({ providedIn: 'root' })
export class ServiceAccessorService {
  constructor() {
    const injector = inject(Injector);
    // After a restart the services of before are gone.
    StaticServiceAccessor.instanciatedServices.clear();
    for (const [name, service] of Object.entries(SERVICES)) {
      try {
        StaticServiceAccessor.setService(name as ServiceName, injector.get<unknown>(service));
      } catch (error) {
        console.error(`unable to instanciate service ${name}`, error);
      }
    }
  }
}
