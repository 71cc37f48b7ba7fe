/*
 * Checks that a service made along with the phone's root module already sees the environment kept
 * in the platform settings. Each example stores an environment with another loading mode, creates
 * the module, and then looks whether the camera's logger has a subscriber.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { CameraImport } from '#lib/actions/take-picture/camera-import.phone';
import { ENVIRONMENT_SETTING } from '#lib/shared/environment/build-environment';
import { EnvironmentLoader } from '#lib/shared/environment/environment-loader.phone';
import { platform } from '#platform';
import { useTestPlatform } from '../../../platform/testing/test-platform';
import { BaseModule } from './base.module.phone';
import { provideTranslations } from './translations';

useTestPlatform();
/**
 * The environment is static and outlives a test, so the initial one is kept here and put back
 * after each example.
 */
const { env } = EnvironmentLoader;
afterEach(() => {
  EnvironmentLoader.env = env;
  vi.restoreAllMocks();
});

it.each([
  { defaultLoadingCodeMode: 'webLoadingDebug', isFollowed: true },
  { defaultLoadingCodeMode: 'webLoading', isFollowed: false },
])('makes services that know their environment: $defaultLoadingCodeMode', (example) => {
  const { defaultLoadingCodeMode, isFollowed } = example;
  vi.spyOn(console, 'log').mockReturnValue();
  const environment = { ...env, defaultLoadingCodeMode };
  // Must be stored before the injection below, which creates the modules and with them loads the
  // environment.
  platform.settings.set(ENVIRONMENT_SETTING, JSON.stringify({ environment }));
  TestBed.configureTestingModule({
    imports: [BaseModule],
    providers: [provideHttpClient(), provideRouter([]), provideTranslations()],
  });
  TestBed.inject(BaseModule);
  expect(CameraImport.camera.logger.observed).toBe(isFollowed);
});
