/*
 * Takes one device log through a failed upload, a successful one and one with nothing to send,
 * against Angular's HTTP test backend. The steps build on each other: the entries that the failure
 * leaves behind are those that the second upload sends.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { LogWriter } from '#variant/shared/log/log-writer';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { DeviceLogUploadService } from './device-log-upload.service.phone';

useTestPlatform();

/**
 * The number is also the timestamp, so a list of timestamps tells which entries are left and in
 * what order.
 */
const entryOf = (number: number) => ({
  code: null,
  timestamp: number,
  type: 'Info',
  message: `entry ${number}`,
});
const timestamps = () =>
  (JSON.parse(LogWriter.readWholeContent('synchronized') || '[]') as { timestamp: number }[]).map(
    ({ timestamp }) => timestamp,
  );

it('the device log goes to the server, a hundred entries at a time', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  EnvironmentLoaderCommon.env = { ...EnvironmentLoaderCommon.env, configUrl: 'http://server' };
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const http = TestBed.inject(HttpTestingController);
  const logUrl = 'http://server/log/save-from-device';
  // The service waits for the log to be read before it posts. Waiting for the same here lets the
  // request go out before the test looks for it.
  const upload = async () => {
    TestBed.inject(DeviceLogUploadService).upload();
    await LogWriter.whenRead();
  };
  const all = Array.from({ length: 150 }, (_, index) => index);
  await LogWriter.whenRead();
  LogWriter.writeWholeContent('synchronized', all.map(entryOf));

  await upload();
  http.expectOne(logUrl).error(new ProgressEvent('error'));
  expect(timestamps()).toEqual(all);

  await upload();
  const request = http.expectOne(logUrl);
  expect(request.request.body).toEqual({ logs: all.slice(0, 100).map(entryOf) });
  // Entry 150 is written while the request is still on its way. The answer may remove only what
  // was sent, 0 to 99, so 100 to 149 and the new 150 remain.
  LogWriter.writeWholeContent('synchronized', [...all, 150].map(entryOf));
  request.flush('');
  expect(timestamps()).toEqual([...all.slice(100), 150]);

  // An empty log must not cause a request at all.
  LogWriter.clearAll('synchronized', null);
  await upload();
  http.expectNone(logUrl);
});
