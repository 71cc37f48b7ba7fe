/*
 * Replaces each named service with a marker object, lets one factory fail, and checks what the
 * static accessor hands out for every name.
 */
import { TestBed } from '@angular/core/testing';
import { ActionService } from '#lib/actions/framework/action.service';
import type { ServiceName } from '#lib/shared/named-services/named-services';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { SERVICES } from '#variant/base/services/services';
import { ServiceAccessorService } from './service-accessor.service';

const getService = (name: string) => StaticServiceAccessor.getService(name as ServiceName);

it('hands out every service by its name, but for one that cannot be made', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Each marker is an object of its own, so the identity check below notices a service filed under
  // a wrong name.
  const services = new Map(Object.values(SERVICES).map((token) => [token, { token }]));
  const failure = new Error('no back end');
  TestBed.configureTestingModule({
    providers: [...services].map(([provide, service]) => ({
      provide,
      useFactory: () => {
        if (provide === ActionService) {
          throw failure;
        }
        return service;
      },
    })),
  });
  // Must be gone afterwards, or the failed service would be answered with this old value instead
  // of an error.
  StaticServiceAccessor.setService('actionService', 'of the application before a restart');

  // Creating the service is enough, since its constructor fills the accessor.
  TestBed.inject(ServiceAccessorService);
  for (const [name, token] of Object.entries(SERVICES)) {
    if (token === ActionService) {
      expect(() => getService(name)).toThrow('is not known');
    } else {
      expect(getService(name)).toBe(services.get(token));
    }
  }
  // A single report shows that one failure keeps no other service from being made.
  expect(report.mock.calls).toEqual([['unable to instanciate service actionService', failure]]);
});
