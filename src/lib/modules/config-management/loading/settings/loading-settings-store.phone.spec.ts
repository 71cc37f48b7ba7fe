/*
 * Runs the service on a phone's storage, where the shell also writes the settings and where a
 * write may fail. It checks that changes are merged into what somebody else wrote, and that a
 * failing write costs few configurations.
 */
import { TestBed } from '@angular/core/testing';
import type { ConfigVersion } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { ConfigLocalStorageService } from './config-local-storage.service';

const phone = useTestPlatform();

it("shares the loading settings with the phone's shell as plain JSON", () => {
  phone.settings.set('localStorageConfig', '{"loading":{"JSCodeUrl":"first.js"}}');
  const service = TestBed.inject(ConfigLocalStorageService);
  expect(service.getLsConfig('a', 'PROD')).toBeNull();
  service.deleteConfig('a', 'PROD');
  // The shell writes between two changes. The next change sees a text other than the one in memory
  // and parses it again, so 'second.js' survives.
  phone.settings.set('localStorageConfig', '{"loading":{"JSCodeUrl":"second.js"}}');
  service.setConfigInfo({ projectCode: 'a', tag: 'PROD' });
  service.setLiveMode(true);
  expect(JSON.parse(phone.settings.get('localStorageConfig') ?? '')).toEqual({
    configsInfos: { 'a-PROD': { projectCode: 'a', tag: 'PROD' } },
    loading: { JSCodeUrl: 'second.js', liveMode: true },
  });
});

it('gives up a single configuration when the disk refused an earlier write', () => {
  const service = TestBed.inject(ConfigLocalStorageService);
  const codes = ['a', 'b', 'c'];
  codes.forEach((code) => service.setConfig(code, 'PROD', {} as ConfigVersion));
  const { set } = phone.settings;
  // The value arrives and the call still throws, so each further attempt fails as well.
  phone.settings.set = (key, value) => {
    set.call(phone.settings, key, value);
    throw new DOMException('full', 'QuotaExceededError');
  };
  service.setLiveMode(true);
  phone.settings.set = set;
  // Dropping until one is left would give false, false, true. Here 'a', stored first, is the one
  // to go, and the new live mode is kept.
  expect(codes.map((code) => service.hasConfig(code, 'PROD'))).toEqual([false, true, true]);
  expect(service.getLiveMode()).toBe(true);
});
