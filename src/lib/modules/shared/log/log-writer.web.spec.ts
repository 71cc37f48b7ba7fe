/*
 * Writes one entry to each log and looks straight into the settings, so that swapped keys or a
 * missing device description would show.
 */
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { LogWriter } from './log-writer.web';

const browser = useTestPlatform();

it('keeps each log under its key', () => {
  LogWriter.writeLog('Info', 'for the server');
  LogWriter.writeLocalLog('Info', 'for the device');
  expect(browser.settings.get('tavlo-app-logs')).toContain('"for the server","deviceType":"Web"');
  expect(browser.settings.get('tavlo-app-device-logs')).toContain('"for the device"');
});
