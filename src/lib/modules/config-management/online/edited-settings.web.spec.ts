/*
 * Checks the three-way merge behind refreshEditedSettings: settings as they were opened, as they
 * are stored now, and as they stand in the form.
 */
import { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { registerTestKinds } from '#lib/config-management/online/tree/testing/test-configuration';
import type { GlobalVariable, StoredGlobalConfig } from '#lib/documents/config-document';
import { refreshEditedSettings } from './edited-settings';

it('gives the settings under way what was stored meanwhile, and keeps what is being typed', () => {
  registerTestKinds();
  const stored = (object: StoredGlobalConfig) => ({ class: 'ProjectGlobalConfig', object });
  const variable = (searchValue: string): GlobalVariable => ({ type: 'onTag', searchValue });
  const before = {
    launchPage: 'home',
    loginPage: 'login',
    apiBaseUrl: 'old',
    globalVariables: [variable('%%a%%')],
  };
  // Differs from the opened settings in launchPage and in one added variable, so just these count
  // as typed.
  const edited = new ProjectGlobalConfig({
    ...before,
    launchPage: 'being typed',
    globalVariables: [variable('%%a%%'), variable('%%typed%%')],
  });
  StaticConfig.config.globalConfigEdited = edited;
  const globalVariables = [variable('%%a%%'), variable('%%new%%')];
  refreshEditedSettings(stored(before), stored({ ...before, apiBaseUrl: 'new', globalVariables }));
  // launchPage comes from the form and apiBaseUrl from the store. Both sides added to the list, so
  // it holds a, new and typed, with the stored entries first.
  expect(StaticConfig.globalConfigEdited).toMatchObject({
    launchPage: 'being typed',
    loginPage: 'login',
    apiBaseUrl: 'new',
    globalVariables: [...globalVariables, variable('%%typed%%')],
  });
});
