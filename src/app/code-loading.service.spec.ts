import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { NgModuleRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { platform } from '#platform';
import { environment } from '../environments/environment';
import { BUILD_SHELL, CodeLoadingService } from './code-loading.service';
import { StaticLoadingError } from './static-loading-error';

const ADDRESS = 'http://server/config/a%20b/get-js-code-version/PROD?appVersion=100';

function createService() {
  const buildShell = vi.fn(() => Promise.resolve());
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: BUILD_SHELL, useValue: buildShell },
      CodeLoadingService,
    ],
  });
  const router = TestBed.inject(Router);
  const navigate = vi.spyOn(router, 'navigate').mockResolvedValue(true);
  const destroy = vi.fn();
  const service = TestBed.inject(CodeLoadingService);
  CodeLoadingService.lastBootstrappedModule = { destroy } as unknown as NgModuleRef<unknown>;
  return { service, navigate, destroy, buildShell, http: TestBed.inject(HttpTestingController) };
}

/** What the init screen hears while the callback runs. */
function failuresOf(callback: () => void): unknown[] {
  const failures: unknown[] = [];
  const listening = StaticLoadingError.errorSubj.subscribe((failure) => failures.push(failure));
  callback();
  listening.unsubscribe();
  return failures;
}

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  platform.settings.keys().forEach((key) => platform.settings.remove(key));
  Object.assign(environment, {
    configUrl: 'http://server',
    defaultProjectCode: 'a b',
    defaultProjectTag: 'PROD',
  });
});

afterEach(() => vi.restoreAllMocks());

it('starts the library that the application carries, without a request', () => {
  const { service, navigate, http } = createService();
  service.manageFirstLoad();
  expect(navigate).toHaveBeenCalledExactlyOnceWith(['main', 'loading-page']);
  http.verify();
});

it('says on the init screen why the library does not start', async () => {
  const { service, navigate } = createService();
  const failure = new Error('no such chunk');
  navigate.mockRejectedValueOnce(failure);
  const heard = new Promise((resolve) => StaticLoadingError.errorSubj.subscribe(resolve));
  service.manageFirstLoad();
  expect(await heard).toBe(failure);
  expect(navigate).toHaveBeenLastCalledWith(['app-init', 'no']);
});

it('restarts in the same document once the server named the code version', async () => {
  const { service, destroy, buildShell, http } = createService();
  service.routeCalled({ type: 'reload' });
  expect(destroy).not.toHaveBeenCalled();
  http.expectOne(ADDRESS).flush({ versionCodeId: '7' });
  await vi.waitFor(() => expect(buildShell).toHaveBeenCalledOnce());
  expect(destroy).toHaveBeenCalledOnce();
});

it('restarts without a connection when it knows the code version of the project', async () => {
  const configsInfos = { 'a b-PROD': { projectCodeVersion: { versionCodeId: '7' } } };
  platform.settings.set('localStorageConfig', JSON.stringify({ configsInfos }));
  const { service, buildShell, http } = createService();
  service.routeCalled({ type: 'reload' });
  http.expectOne(ADDRESS).error(new ProgressEvent('error'));
  await vi.waitFor(() => expect(buildShell).toHaveBeenCalledOnce());
});

it('stays and says why when nobody knows the code version', () => {
  const { service, navigate, http } = createService();
  const [failure] = failuresOf(() => {
    service.routeCalled({ type: 'reload' });
    http.expectOne(ADDRESS).error(new ProgressEvent('error'));
  });
  expect(String(failure)).toContain('no jscode version stored for projectCode a b, tag PROD');
  expect(navigate).not.toHaveBeenCalled();
});

it.each([{}, { type: 'no' }])('does nothing for the parameters %o', (parameters) => {
  const { service, navigate, http } = createService();
  service.routeCalled(parameters);
  http.verify();
  expect(navigate).not.toHaveBeenCalled();
});
