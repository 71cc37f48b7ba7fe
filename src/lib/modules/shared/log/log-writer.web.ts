/*
 * Gives LogWriterCommon its storage in a browser: each log is one JSON text, read and replaced as
 * a whole. No copy is kept here between calls, so a write has to bring all entries that are to
 * stay.
 */
import { platform } from '#platform';
import { LogWriterCommon } from './log-writer.common';
import type { DeviceInfo, LogEntry, LogName } from './log-writer.common';

export { debugConfigLoading } from './log-writer.common';

/**
 * Logs already stored are found by these keys; under a changed key they would stay behind unread.
 */
const KEYS: Record<LogName, string> = {
  synchronized: 'tavlo-app-logs',
  local: 'tavlo-app-device-logs',
};

/** Keeps the device log in the settings of the browser. */
export class LogWriter extends LogWriterCommon {
  static override readWholeContent(log: LogName): string | null {
    return platform.settings.get(this.getKey(log));
  }

  static override writeWholeContent(log: LogName, entries: readonly LogEntry[]): void {
    platform.settings.set(this.getKey(log), JSON.stringify(entries));
  }

  static override getDeviceInfo(): DeviceInfo {
    return {
      deviceType: 'Web',
      deviceLanguage: 'Web',
      deviceManufacturer: 'Web',
      deviceModel: 'Web',
      deviceOs: 'Web',
      deviceOsVersion: 'Web',
      deviceUuid: 'Web',
    };
  }

  private static getKey(log: LogName): string {
    // The type keeps other names out at compile time only. Without this check such a name would
    // give undefined as the key.
    if (!(log in KEYS)) {
      throw new Error('type should be local or synchronized');
    }
    return KEYS[log];
  }
}
