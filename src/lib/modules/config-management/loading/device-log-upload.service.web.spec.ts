/*
 * Writes one entry to the log and checks that the browser's upload empties it.
 */
import { TestBed } from '@angular/core/testing';
import { LogWriter } from '#variant/shared/log/log-writer';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { DeviceLogUploadService } from './device-log-upload.service.web';

useTestPlatform();

it('a browser forgets the device log', async () => {
  await LogWriter.whenRead();
  LogWriter.writeWholeContent('synchronized', [
    { code: null, timestamp: 1, type: 'Info', message: 'entry' },
  ]);
  TestBed.inject(DeviceLogUploadService).upload();
  // Nothing is awaited after the upload, because the browser's version clears the log within the
  // call.
  expect(JSON.parse(LogWriter.readWholeContent('synchronized') || '[]')).toEqual([]);
});
