/*
 * Lets the service and the phone's shell write to the same setting in turn, and checks that
 * neither loses what the other wrote.
 */
import { TestBed } from '@angular/core/testing';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigLocalStorageService } from './config-local-storage.service';

const phone = useTestPlatform();

it("shares the loading settings with the phone's shell as plain JSON", () => {
  phone.settings.set('localStorageConfig', '{"loading":{"JSCodeUrl":"first.js"}}');
  const service = TestBed.inject(ConfigLocalStorageService);
  expect(service.getLsConfig('a', 'PROD')).toBeNull();
  service.deleteConfig('a', 'PROD');
  // The shell writes after the service has already used the setting. Later changes must build on
  // "second.js", not on the "first.js" that was read before.
  phone.settings.set('localStorageConfig', '{"loading":{"JSCodeUrl":"second.js"}}');
  service.setConfigInfo({ projectCode: 'a', tag: 'PROD' });
  service.setLiveMode(true);
  expect(JSON.parse(phone.settings.get('localStorageConfig') ?? '')).toEqual({
    configsInfos: { 'a-PROD': { projectCode: 'a', tag: 'PROD' } },
    loading: { JSCodeUrl: 'second.js', liveMode: true },
  });
});
