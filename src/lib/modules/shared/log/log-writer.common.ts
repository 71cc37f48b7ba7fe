import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';

/** While on, loading a configuration and taking a picture leave a trace in the log. */
export const debugConfigLoading: boolean = false;

/** The configuration server sees the synchronized log; the local one stays on the device. */
export type LogName = 'synchronized' | 'local';

/** What a device says of itself in each entry. */
export interface DeviceInfo {
  deviceType: string;
  deviceLanguage: string;
  deviceManufacturer: string;
  deviceModel: string;
  deviceOs: string;
  deviceOsVersion: string;
  deviceUuid: string;
}

export interface LogEntry extends Partial<DeviceInfo> {
  /** The project that was loaded, if any. */
  code: string | null;
  /** In milliseconds since 1970. */
  timestamp: number;
  type: string;
  message?: unknown;
  /** JSON text. */
  data?: string | null;
  metaData?: string;
}

const NOT_STORABLE = 'no possible to stringify';
/** How much of its texts an entry keeps that alone would fill the log. */
const SHORTENED_LENGTH = 1000;

/**
 * The device log. Entries may leave the device, so a password or a token never goes into one. What
 * goes to the console's error output does, and so the log reports its own problems on the normal one.
 */
export abstract class LogWriterCommon {
  /** The most characters that a log keeps. */
  static readonly lengthLimit = 100000;
  /** The most entries that one reading gives. */
  static readonly logNbLimit = 100;

  private static metaData?: string;

  /** A text that each new entry carries. */
  static get currentMetaData(): string | undefined {
    return LogWriterCommon.metaData;
  }

  static set currentMetaData(metaData: string | undefined) {
    LogWriterCommon.metaData = metaData;
  }

  static writeLog(type: string, message: unknown, data?: unknown): void {
    this.addToArray('synchronized', this.createEntry(type, message, toJson(data)));
  }

  static writeLocalLog(type: string, message: unknown): void {
    this.addToArray('local', this.createEntry(type, message, null));
  }

  /** Never fails, so that a full storage does not stop what is being logged. */
  static addToArray(log: LogName, entry: LogEntry): void {
    this.runWhenRead(() => {
      try {
        const content = this.readWholeContent(log);
        const entries = this.parse(content, 'Previous content is not parsable') ?? [];
        this.writeWholeContent(log, this.cleanUp([...entries, entry]));
      } catch (error) {
        console.log('ERROR during log writting', error);
      }
    });
  }

  /** The newest of the entries, as many as a log may keep. */
  static cleanUp(entries: readonly LogEntry[]): LogEntry[] {
    let length = JSON.stringify(entries).length;
    let dropped = 0;
    while (length > this.lengthLimit && dropped < entries.length) {
      length -= JSON.stringify(entries[dropped]).length + 1;
      dropped++;
    }
    return entries.slice(dropped);
  }

  /** The oldest entries of a project, or of all. */
  static getAll(log: LogName, code: string | null): LogEntry[] {
    const content = this.readWholeContent(log);
    const entries = content ? this.parse(content, 'log content is not parsable') : [];
    if (!entries) {
      const message = 'Log content is not parsable';
      return [{ code, timestamp: Date.now(), type: 'ContentNotParsable', message }];
    }
    return entries
      .filter((entry) => code === null || entry.code === code)
      .slice(0, this.logNbLimit);
  }

  /** Removes the entries of a project, or all. */
  static clearAll(log: LogName, code: string | null): void {
    this.keep(log, (entry) => code !== null && entry.code !== code);
  }

  /** Removes only these entries, such as those that the server received. */
  static clearEntries(log: LogName, entries: readonly LogEntry[]): void {
    const texts = entries.map((entry) => JSON.stringify(entry));
    this.keep(log, (entry) => {
      const index = texts.indexOf(JSON.stringify(entry));
      if (index >= 0) {
        texts.splice(index, 1);
      }
      return index < 0;
    });
  }

  /** Answers when `getAll` gives what earlier runs of the application wrote. */
  static whenRead(): Promise<void> {
    return Promise.resolve();
  }

  /** The stored text, or null while there is none. */
  static readWholeContent(_log: LogName): string | null {
    throw new Error('readWholeContent has to be defined in children class');
  }

  static writeWholeContent(_log: LogName, _entries: readonly LogEntry[]): void {
    throw new Error('writeWholeContent has to be defined in children class');
  }

  static getDeviceInfo(): DeviceInfo {
    throw new Error('getDeviceInfo has to be defined in children class');
  }

  static isJsonString(text: string): boolean {
    try {
      JSON.parse(text);
      return true;
    } catch {
      return false;
    }
  }

  /** A change waits until what earlier runs wrote is known. */
  protected static runWhenRead(change: () => void): void {
    change();
  }

  private static createEntry(type: string, message: unknown, data?: string | null): LogEntry {
    const entry: LogEntry = {
      code: StaticConfig.configCode,
      timestamp: Date.now(),
      type,
      message: toStorable(message),
      data,
      metaData: this.currentMetaData && TypedSecrets.hideIn(this.currentMetaData),
      ...this.getDeviceInfo(),
    };
    return JSON.stringify([entry]).length > this.lengthLimit ? shortenEntry(entry) : entry;
  }

  private static keep(log: LogName, isKept: (entry: LogEntry) => boolean): void {
    this.runWhenRead(() => {
      const content = this.readWholeContent(log);
      if (content !== null) {
        const entries = this.parse(content, 'log content is not parsable') ?? [];
        this.writeWholeContent(log, entries.filter(isKept));
      }
    });
  }

  /** The entries that the text holds, or undefined, with a complaint, when it is no JSON. */
  private static parse(content: string | null, complaint: string): LogEntry[] | undefined {
    if (content !== null && !this.isJsonString(content)) {
      console.log(complaint, content);
      return undefined;
    }
    const entries: unknown = JSON.parse(content ?? '[]');
    return Array.isArray(entries) ? (entries as LogEntry[]) : [];
  }
}

/** The JSON text of the value, none for a missing one. Of an error it holds only what that says. */
function toJson(value: unknown): string | undefined {
  try {
    return JSON.stringify(value, (key, item: unknown) => {
      const said = isError(item) ? Error.prototype.toString.call(item) : item;
      if (TypedSecrets.isSecret(key, said)) {
        return '***';
      }
      return typeof said === 'string' ? TypedSecrets.hideIn(said) : said;
    });
  } catch {
    return NOT_STORABLE;
  }
}

/** JSON finds errors empty, except those of requests, which hold all that the server answered. */
function isError(value: unknown): boolean {
  return value instanceof Error || (value as Error | null)?.name === 'HttpErrorResponse';
}

/** What JSON can hold of a message: one that it can't would stop the whole log. */
function toStorable(message: unknown): unknown {
  if (typeof message === 'string') {
    return TypedSecrets.hideIn(message);
  }
  const text = toJson(message);
  return text === undefined || text === NOT_STORABLE ? text : JSON.parse(text);
}

function shortenEntry(entry: LogEntry): LogEntry {
  const { message, data, metaData } = entry;
  return {
    ...entry,
    message: shorten(typeof message === 'string' ? message : (toJson(message) ?? '')),
    data: data && data.length > SHORTENED_LENGTH ? JSON.stringify(shorten(data)) : data,
    metaData: metaData && shorten(metaData),
  };
}

function shorten(text: string): string {
  return text.length > SHORTENED_LENGTH ? `${text.slice(0, SHORTENED_LENGTH)}…` : text;
}
