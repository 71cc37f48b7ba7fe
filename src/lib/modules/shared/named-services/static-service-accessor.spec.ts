/*
 * Fills the static table with texts in place of services and checks what comes back for a stored,
 * a null and an unknown name.
 */
import { StaticServiceAccessor } from './static-service-accessor';

describe('StaticServiceAccessor', () => {
  // The table outlives a test, so router would still be known in the next one.
  afterEach(() => StaticServiceAccessor.instanciatedServices.clear());

  it('gives the latest service of a name', () => {
    StaticServiceAccessor.setService('router', 'old');
    StaticServiceAccessor.setService('router', 'new');
    expect(StaticServiceAccessor.getService('router')).toBe('new');
  });

  it('tells a service that is null from one that was never stored', () => {
    StaticServiceAccessor.setService('router', null);
    expect(() => StaticServiceAccessor.getService('router')).toThrow(
      'Service router is null in StaticServiceAccessor',
    );
    // Nothing stored matDialog, so the message points to the missing setup.
    expect(() => StaticServiceAccessor.getService('matDialog')).toThrow(
      'Service matDialog is not known in StaticServiceAccessor (ServiceAccessorService may not be instanciated)',
    );
  });
});
