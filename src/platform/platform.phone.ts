import { BrowserCamera } from './camera/browser-camera';
import { diskEnd } from './disk';
import { BrowserGallery } from './gallery';
import { KeptSettings } from './kept-settings';
import { askForLastingStorage } from './lasting-storage';
import { showNotice } from './notice';
import { PhoneDevice } from './phone-device';
import { PhoneRotation } from './phone-rotation';
import { DrawnPictures } from './pictures/drawn-pictures';
import type { PhonePlatform } from './platform';
import { PlainSettingsDisk, SealedSettingsDisk } from './settings-disk';
import { ShareSheet } from './share-sheet';
import { SpareRoom } from './spare-room';
import { SqliteDatabases } from './sqlite/sqlite-databases';
import { StoredFiles } from './stored-files';
import { lockForTab } from './tab-lock';
import { sendForm } from './send-form';
import { BrowserUploads } from './uploads';

const NEEDS_HTTPS = 'This application can only keep data at an address that begins with https.';

const files = new StoredFiles();
const databases = new SqliteDatabases();
const spareRoom = new SpareRoom();
const settings = new KeptSettings();
const secureStore = new KeptSettings();
const tokens = new KeptSettings();
const device = new PhoneDevice(() =>
  Promise.all([settings, secureStore, tokens].map((store) => store.written())),
);

export type * from './platform';

export { inOneGo } from './in-one-go';
export { translateNativeStyles } from './phone/native-styles';

/** A phone, seen through its browser. */
export const platform: PhonePlatform = {
  settings,
  secureStore,
  tokens,
  files,
  databases,
  device,
  sendForm,
  uploads: new BrowserUploads(files, sendForm),
  camera: new BrowserCamera(),
  pictures: new DrawnPictures(),
  storageEnd: diskEnd,
  askForLastingStorage,
  gallery: new BrowserGallery(),
  sharing: new ShareSheet(),
  rotation: new PhoneRotation(),

  async start() {
    if (!isSecureContext) {
      showNotice(NEEDS_HTTPS);
      throw new Error(NEEDS_HTTPS);
    }
    // All that is answered at once comes from memory, so only one tab can be the application.
    await lockForTab('application');
    await Promise.all([
      settings.load(new PlainSettingsDisk(spareRoom)),
      secureStore.load(new SealedSettingsDisk('secrets', spareRoom)),
      tokens.load(new SealedSettingsDisk('tokens', spareRoom)),
      files.load(),
      databases.load(),
      device.start(),
    ]);
    // Such a large write would hold up what is stored while the application starts, or is left at once.
    setTimeout(() => void spareRoom.fill(), 3000);
  },
};
