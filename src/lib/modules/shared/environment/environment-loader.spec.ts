/*
 * Stores an environment in the settings, lets the loader take it over and reads both server
 * addresses back.
 */
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { platform } from '#platform';

// An address that contains "project" is kept as it is; the other gets "v2/project/" appended.
it.each([
  { configUrlOld: 'https://api/project-dev/', address: 'https://api/project-dev/' },
  { configUrlOld: 'https://api/', address: 'https://api/v2/project/' },
])('finds the older project API at $address', ({ configUrlOld, address }) => {
  const environment = { ...EnvironmentLoader.env, configUrlOld, configUrl: 'https://api' };
  platform.settings.set('app_environment', JSON.stringify({ environment }));
  EnvironmentLoader.loadEnvironnement();
  expect(EnvironmentLoader.getConfigUrlProjectOld()).toBe(address);
  expect(EnvironmentLoader.getConfigUrl()).toBe('https://api');
});
