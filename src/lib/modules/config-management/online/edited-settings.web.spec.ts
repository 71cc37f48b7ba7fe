import { ProjectGlobalConfig } from '#lib/config-management/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { registerTestKinds } from '#lib/config-management/tree/testing/test-configuration';
import type { StoredGlobalConfig } from '#lib/documents/config-document';
import { refreshEditedSettings } from './edited-settings';

it('gives the settings under way what was stored meanwhile, and keeps what is being typed', () => {
  registerTestKinds();
  const stored = (object: StoredGlobalConfig) => ({ class: 'ProjectGlobalConfig', object });
  const before = { launchPage: 'home', loginPage: 'login', apiBaseUrl: 'old' };
  const edited = new ProjectGlobalConfig({ ...before, launchPage: 'being typed' });
  StaticConfig.config.globalConfigEdited = edited;
  refreshEditedSettings(stored(before), stored({ ...before, apiBaseUrl: 'new' }));
  expect(StaticConfig.globalConfigEdited).toMatchObject({
    launchPage: 'being typed',
    loginPage: 'login',
    apiBaseUrl: 'new',
  });
});
