/** The running services by name, for pieces and static code that nobody injects services into. */
export class StaticServiceAccessor {
  static readonly instanciatedServices = new Map<string, unknown>();

  static setService(name: string, service: unknown): void {
    this.instanciatedServices.set(name, service);
  }

  static getService<Service>(name: string): Service {
    const service = this.instanciatedServices.get(name);
    if (service === null) {
      throw new Error(`Service ${name} is null in StaticServiceAccessor`);
    }
    if (service === undefined) {
      throw new Error(
        `Service ${name} is not known in StaticServiceAccessor (ServiceAccessorService may not be instanciated)`,
      );
    }
    return service as Service;
  }
}
