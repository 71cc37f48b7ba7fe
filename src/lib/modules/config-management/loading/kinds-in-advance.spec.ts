/*
 * Checks that fetchOtherKinds brings the expression libraries even when the project has no page
 * that uses them. Either condition is enough: the designer's display in a browser, or a native
 * phone without it.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigVersion } from '#lib/documents/config-document';
import { expressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { Config } from '#lib/shared/config';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { fetchOtherKinds } from './kinds-in-advance';

useTestPlatform();
// The target is shared by the whole program, so the phone's case must not leave it changed.
afterEach(() => (Config.PLATFORM_TARGET = 'web'));

it.each([
  { place: 'the designer', target: 'web', configDisplay: true },
  { place: 'a phone', target: 'mobile_native', configDisplay: false },
])('$place is ready for expressions that are written later', async ({ target, configDisplay }) => {
  Config.PLATFORM_TARGET = target as typeof Config.PLATFORM_TARGET;
  EnvironmentLoaderCommon.env = { ...EnvironmentLoaderCommon.env, configDisplay };
  StaticConfig.config = {
    ...StaticConfig.getBaseEmpty(),
    configVersion: {
      configRaw: { pages: [] },
    } as unknown as ConfigVersion,
  };
  // An earlier case may have loaded the libraries, and the wait below would then prove nothing.
  expressionLibraries.rxjs = undefined;
  fetchOtherKinds();
  // fetchOtherKinds returns before its imports are done and gives no promise to wait for, hence
  // the polling.
  await vi.waitFor(() => expect(expressionLibraries.rxjs).toBeDefined());
});
