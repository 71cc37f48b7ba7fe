/*
 * Checks that the phone of a test and the imported platform share the same parts, also after a
 * reset has replaced them.
 */
import { platform } from '#platform';
import { useTestPlatform } from './test-platform';

describe('the test platform', () => {
  const phone = useTestPlatform();

  it('stands in the place of the real one and begins anew for each test', () => {
    phone.settings.set('key', 'text');
    expect(platform.settings.get('key')).toBe('text');
    phone.reset();
    expect(platform.settings.get('key')).toBeNull();
  });

  it('leaves the application on a back press that nobody keeps', () => {
    const listening = platform.device.backPress.subscribe((press) => press.preventDefault());
    phone.device.pressBack();
    expect(phone.device.hasExited).toBe(false);
    // With no listener left, nothing prevents the default, and the second press exits.
    listening.unsubscribe();
    phone.device.pressBack();
    expect(phone.device.hasExited).toBe(true);
  });
});
