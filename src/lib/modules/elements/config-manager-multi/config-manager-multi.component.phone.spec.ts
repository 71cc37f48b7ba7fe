/*
 * Checks on a phone how the controls of the project manager write to the stored loading settings.
 * The tests operate the rendered switch and select, then read the settings back through the
 * storage service.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { platform } from '#platform';
import { ConfigLiveService } from '#variant/config-management/loading/config-live.service';

const page = useTestPage();
// The settings are kept outside the page, so without this the live mode stored by one test would
// still be found by the next.
beforeEach(() => platform.settings.remove('localStorageConfig'));

const settings = () => TestBed.inject(ConfigLocalStorageService).getLoading();

it('switches over to projects as their designers edit them', () => {
  // Replaces the reload with a mock, which also lets the end of the test prove that moving the
  // switch alone opens no project.
  const follow = vi
    .spyOn(TestBed.inject(ConfigLiveService), 'getConfigInfoAndManageFullReload')
    .mockReturnValue(undefined);
  page.show('ConfigManagerMulti', { autoReloadAvailable: true });
  expect(ConfigLocalStorageService.getNextLoadingLaunchLive()).toBe(false);
  page.find('input[role=switch]').click();
  expect(settings().liveMode).toBe(true);
  expect(ConfigLocalStorageService.getNextLoadingLaunchLive()).toBe(true);

  // The switch stays where it is.
  ConfigLocalStorageService.setNextLoadingLaunchLive(false);
  // The flag for the next loading was just reset, while the stored live mode was not. Showing the
  // element again must restore the flag from that setting.
  page.show('ConfigManagerMulti', { autoReloadAvailable: true });
  expect(page.find<HTMLInputElement>('input[role=switch]').checked).toBe(true);
  expect(ConfigLocalStorageService.getNextLoadingLaunchLive()).toBe(true);
  expect(follow).not.toHaveBeenCalled();
});

it.each([
  { isEditable: true, stored: 'webLoading' },
  { isEditable: false, stored: 'localLazyLoad' },
])('offers the code loading mode where it is editable: $isEditable', ({ isEditable, stored }) => {
  // Has to be set before the element is shown, as the page is rendered with it.
  EnvironmentLoaderCommon.env.loadingCodeModeEditable = isEditable;
  page.show('ConfigManagerMulti', { codeLoadingModeAvailable: true });
  // Where the mode is not editable there is no second select, so nothing is picked and the
  // expected mode is the one that the settings give by themselves.
  const modes = page.findAll('select')[1] as HTMLSelectElement | undefined;
  if (modes) {
    expect(modes.selectedIndex).toBe(0);
    modes.selectedIndex = 1;
    modes.dispatchEvent(new Event('change'));
  }
  expect(settings().distanceCodeMode).toBe(stored);
});
