import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { platform } from '#platform';

useActions();

it('leaves the application, or starts it again in a browser', () => {
  const launchReload = vi.fn();
  Object.assign(StaticConfig.config, { code: 'rounds', tag: 'PROD' });
  StaticServiceAccessor.setService('configReloadService', { launchReload });
  const exit = vi.spyOn(platform.device, 'exit').mockImplementation(() => undefined);

  expect(execute('ExitApp').isFinished).toBe(true);

  expect(launchReload.mock.calls).toEqual(
    Config.IS_WEB ? [['WebLoadCurrentProject', 'rounds', 'PROD']] : [],
  );
  expect(exit).toHaveBeenCalledTimes(Config.IS_WEB ? 0 : 1);
});
