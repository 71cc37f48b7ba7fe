import { platform } from '#platform';
import { LogWriterCommon } from './log-writer.common';
import type { DeviceInfo, LogEntry, LogName } from './log-writer.common';

export { debugConfigLoading } from './log-writer.common';

/** One log as its file is to be, since a log answers at once and files take a while. */
interface LogFile {
  name: string;
  text: string;
  isWriting: boolean;
}

interface LogFiles {
  logs: Record<LogName, LogFile>;
  isRead: boolean;
  whenRead: Promise<void>;
}

/** The shell and each code package have a log writer of their own, and all write the same files. */
const shared = globalThis as { deviceLogFiles?: LogFiles };

/** Keeps the device log in files. */
export class LogWriter extends LogWriterCommon {
  static override whenRead(): Promise<void> {
    return getFiles().whenRead;
  }

  static override readWholeContent(log: LogName): string {
    return getFiles().logs[log].text;
  }

  static override writeWholeContent(log: LogName, entries: readonly LogEntry[]): void {
    const file = getFiles().logs[log];
    file.text = JSON.stringify(entries);
    if (!file.isWriting) {
      void writeFile(file);
    }
  }

  static override getDeviceInfo(): DeviceInfo {
    const { type, manufacturer, model, os, osVersion, uuid } = platform.device.description;
    return {
      deviceType: type,
      deviceLanguage: platform.device.language(),
      deviceManufacturer: manufacturer,
      deviceModel: model,
      deviceOs: os,
      deviceOsVersion: osVersion,
      deviceUuid: uuid,
    };
  }

  protected static override runWhenRead(change: () => void): void {
    const files = getFiles();
    if (files.isRead) {
      change();
    } else {
      void files.whenRead.then(change);
    }
  }
}

function getFiles(): LogFiles {
  return (shared.deviceLogFiles ??= openFiles());
}

function openFiles(): LogFiles {
  const logs: LogFiles['logs'] = {
    synchronized: { name: 'app/synchronized-logs.txt', text: '', isWriting: false },
    local: { name: 'app/local-logs.txt', text: '', isWriting: false },
  };
  const whenRead = Promise.all(Object.values(logs).map(readFile)).then(() => {
    files.isRead = true;
  });
  const files: LogFiles = { logs, isRead: false, whenRead };
  return files;
}

async function readFile(file: LogFile): Promise<void> {
  try {
    const content = await platform.files.read(file.name);
    file.text = (await content?.text()) ?? '';
  } catch (error) {
    console.log('ERROR during log reading', error);
  }
}

/** Entries that come during a write go into the next one together. */
async function writeFile(file: LogFile): Promise<void> {
  file.isWriting = true;
  try {
    let written: string;
    do {
      written = file.text;
      await platform.files.write(file.name, new Blob([written]));
    } while (written !== file.text);
  } catch (error) {
    console.log('ERROR during log writting', error);
  }
  file.isWriting = false;
}
