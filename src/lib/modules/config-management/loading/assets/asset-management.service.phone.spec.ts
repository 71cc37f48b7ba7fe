/*
 * Follows one asset on the phone from its archive into the project's folder, across a new test bed
 * that stands for a restart. The load has to finish before any file is written, and the asset must
 * still arrive for the services created afterwards.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import {
  serveAssets,
  versionWithAssets,
} from '#lib/config-management/loading/assets/testing/asset-server';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { AssetManagementService } from '#variant/config-management/loading/assets/asset-management.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';

const phone = useTestPlatform();

it('unpacks assets into the folder of the project while the load goes on', async () => {
  EnvironmentLoaderCommon.env = { ...EnvironmentLoaderCommon.env, configUrl: 'http://server' };
  const providers = [provideHttpClient(), provideHttpClientTesting()];
  TestBed.configureTestingModule({ providers });
  const http = TestBed.inject(HttpTestingController);
  const assets = TestBed.inject(AssetManagementService);
  const version = versionWithAssets('b.png');

  const loaded = firstValueFrom(assets.getAndSaveAssets(version));
  // The archive calls its entry ../other/b.png, yet only b.png is left of that in the file name
  // expected below.
  serveAssets(http, { '../other/b.png': 'b1' });
  expect(await loaded).toBe(version);
  expect(phone.files.names()).toEqual([]);
  // Another project opens with a restart.
  TestBed.resetTestingModule().configureTestingModule({ providers });
  // Created for its constructor alone, which gives the new file manager access to the arrival
  // promise that the first service left on globalThis.
  TestBed.inject(AssetManagementService);
  StaticConfig.config = { ...StaticConfig.getBaseEmpty(), code: 'a' };
  const picture = firstValueFrom(TestBed.inject(FileManagerService).getAssetPath('b.png'));
  expect(await picture).toBe('test-file:ASSET_a/b.png');
  // The note is removed after all writes have ended, so the file names can be compared right after
  // it.
  await vi.waitFor(() => expect(phone.settings.get('a_unfinishedAssets')).toBeNull());
  expect(phone.files.names()).toEqual(['ASSET_a/b.png']);
  // Without the note resume returns early, and verify confirms that no further request went out.
  assets.resume(version);
  http.verify();
});
