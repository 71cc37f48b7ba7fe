import { BrowserDevice } from './browser-device';
import { LocalSettings } from './local-settings';
import { MemorySettings } from './memory-settings';
import type { Platform } from './platform';
import { SqliteDatabases } from './sqlite/sqlite-databases';
import { StoredFiles } from './stored-files';

const files = new StoredFiles();
const databases = new SqliteDatabases();

export type * from './platform';

/** A browser. */
export const platform: Platform = {
  settings: new LocalSettings(),
  secureStore: new MemorySettings(),
  files,
  databases,
  device: new BrowserDevice(),

  async start() {
    await Promise.all([files.load(), databases.load()]);
  },
};
