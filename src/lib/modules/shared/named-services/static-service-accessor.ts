/*
 * Holds a static map that setService fills and getService reads, so a service must be stored
 * before anyone asks for it. One that is missing or null fails right there, with its name, and not
 * later where it is used.
 */
import type { NamedServices, ServiceName } from './named-services';

/** The running services by name, for pieces and static code that nobody injects services into. */
export class StaticServiceAccessor {
  static readonly instanciatedServices = new Map<ServiceName, unknown>();

  static setService(name: ServiceName, service: unknown): void {
    this.instanciatedServices.set(name, service);
  }

  static getService<Name extends ServiceName>(name: Name): NamedServices[Name] {
    // A Map gives undefined for an unknown name, so a service stored as undefined counts as
    // unknown too.
    const service = this.instanciatedServices.get(name);
    if (service === null) {
      throw new Error(`Service ${name} is null in StaticServiceAccessor`);
    }
    if (service === undefined) {
      throw new Error(
        `Service ${name} is not known in StaticServiceAccessor (ServiceAccessorService may not be instanciated)`,
      );
    }
    return service as NamedServices[Name];
  }
}
