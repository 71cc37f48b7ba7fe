import { platform } from '#platform';
import type { DeviceSettings } from './device-program';
import { HeadlessDevice } from './headless-device.web';

/** A headless device on a page that holds nothing else. */
class BrowserDevice extends HeadlessDevice {
  override async start(settings: DeviceSettings): Promise<void> {
    await platform.start();
    await super.start(settings);
  }
}

Object.assign(globalThis, { device: new BrowserDevice() });
