import { BrowserDevice } from './browser-device';
import { BrowserCamera } from './camera/browser-camera';
import { diskEnd } from './disk';
import { KeptSettings } from './kept-settings';
import { askForLastingStorage } from './lasting-storage';
import { LocalSettings } from './local-settings';
import { MemorySettings } from './memory-settings';
import type { Platform } from './platform';
import { DrawnPictures } from './pictures/drawn-pictures';
import { PlainSettingsDisk, SealedSettingsDisk } from './settings-disk';
import { SqliteDatabases } from './sqlite/sqlite-databases';
import { StoredFiles } from './stored-files';

const settings = new LocalSettings();
const tokens = new KeptSettings();
const files = new StoredFiles();
const databases = new SqliteDatabases();

export type * from './platform';
export { inOneGo } from './in-one-go';

/** A browser. */
export const platform: Platform = {
  settings,
  secureStore: new MemorySettings(),
  tokens,
  files,
  databases,
  device: new BrowserDevice(),
  // The first page sends none.
  sendForm: (...form) => import('./send-form').then(({ sendForm }) => sendForm(...form)),
  camera: new BrowserCamera(),
  pictures: new DrawnPictures(),
  storageEnd: diskEnd,
  askForLastingStorage,

  async start() {
    await Promise.all([
      settings.load(new PlainSettingsDisk()),
      tokens.load(new SealedSettingsDisk('tokens')),
      files.load(),
      databases.load(),
    ]);
  },
};
