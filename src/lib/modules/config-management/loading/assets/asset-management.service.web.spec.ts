/*
 * Checks how a project's assets are fetched, stored in the browser and read back, with the
 * server's answers given by hand. Some tests wait for the assets through getAndSaveAssets; others
 * use fetchForLoad, which lets the load go on before anything is requested. The unfinished setting
 * links the two: it stays while assets are missing, and resume acts on it.
 */
import { Blob as NodeBlob } from 'node:buffer';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import {
  serveAssets,
  versionWithAssets,
} from '#lib/config-management/loading/assets/testing/asset-server';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigLoadingState } from '#lib/config-management/model/state/static-config';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { AssetManagementService } from '#variant/config-management/loading/assets/asset-management.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';

const browser = useTestPlatform();
let assets: AssetManagementService;
let http: HttpTestingController;

// Only this one can be kept by the object database of the tests.
beforeAll(() => void vi.stubGlobal('Blob', NodeBlob));
afterAll(() => void vi.unstubAllGlobals());

beforeEach(() => {
  EnvironmentLoaderCommon.env = { ...EnvironmentLoaderCommon.env, configUrl: 'http://server' };
  // Static state as well: a test that ends with 'fullLoaded' must not pass that on to the next
  // one.
  StaticConfig.configLoading = new BehaviorSubject<ConfigLoadingState>('started');
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  assets = TestBed.inject(AssetManagementService);
  http = TestBed.inject(HttpTestingController);
});

/** The text of a stored asset. */
async function read(name: string): Promise<string | undefined> {
  // The stored name has to be built with the project code of the test versions, or the file would
  // not be found.
  const fileName = FileManagerService.getAssetFileName(name, 'a');
  const file = TestBed.inject(FileManagerService).loadFile({ fileName, origin: 'asset' });
  return (await firstValueFrom(file))?.fileBlob?.text();
}

it('replaces the assets of the version before and adds the new ones', async () => {
  const first = firstValueFrom(assets.getAndSaveAssets(versionWithAssets('é.png', 'b.png')));
  // The compared text is the requested asset names, joined by an underscore in the order of the
  // version.
  expect(serveAssets(http, { 'é.png': 'e1', 'b.png': 'b1' })).toBe('é.png_b.png');
  await first;

  const version = versionWithAssets('é.png', 'b.png', 'c.png');
  const second = firstValueFrom(assets.getAndSaveAssets(version));
  serveAssets(http, { 'é.png': 'e1', 'b.png': 'b2', 'c.png': 'c1' });
  expect(await second).toBe(version);
  // The value b2 shows that a file already stored under the same name is overwritten and not kept.
  expect(await Promise.all(['é.png', 'b.png', 'c.png'].map(read))).toEqual(['e1', 'b2', 'c1']);
});

it('lets the first page open at once, where pictures ask for their files', async () => {
  const version = versionWithAssets('slow.png');
  expect(await firstValueFrom(assets.fetchForLoad(version))).toBe(version);
  // Nothing has been requested so far. The loading state stays 'started', so it is the reading of
  // the picture that sets off the fetch.
  http.expectNone(() => true);
  const picture = read('slow.png');
  serveAssets(http, { 'slow.png': 'here' });
  expect(await picture).toBe('here');
});

it('fetches the assets behind the first page, at the next visit if that is left at once', async () => {
  await firstValueFrom(assets.fetchForLoad(versionWithAssets('a.png')));
  // The note is there before any request, so a visit that ends here still leaves a trace for
  // resume.
  expect(browser.settings.get('a_unfinishedAssets')).toBe('true');

  StaticConfig.configLoading.next('fullLoaded');
  // waitFor repeats its callback as long as that throws, which leaves time for the request to go
  // out after the change of state.
  await vi.waitFor(() => serveAssets(http, { 'a.png': 'here' }));
  await vi.waitFor(() => expect(browser.settings.get('a_unfinishedAssets')).toBeNull());
});

it('asks for nothing when there are no assets', async () => {
  const version = versionWithAssets();
  expect(await firstValueFrom(assets.getAndSaveAssets(version))).toBe(version);
  // An empty list returns the version right away, before any request for an archive.
  http.verify();
});

it('lets the load go on without the server, and fetches the assets at the next one', async () => {
  const version = versionWithAssets('late.png');
  const loaded = firstValueFrom(assets.getAndSaveAssets(version));
  // This fails the request for the archive's address. The failure is caught and logged, and the
  // version is still emitted after it.
  http.expectOne(() => true).error(new ProgressEvent('error'));
  expect(await loaded).toBe(version);

  // The failed fetch never removed the note, so resume begins again with a new request.
  assets.resume(version);
  const picture = read('late.png');
  serveAssets(http, { 'late.png': 'here' });
  expect(await picture).toBe('here');
  expect(browser.settings.get('a_unfinishedAssets')).toBeNull();
  // With the note gone, a second resume must send nothing.
  assets.resume(version);
  http.verify();
});
