/*
 * Answers questions about the device from what the browser offers, with fixed values and silent
 * streams where it has nothing to tell.
 */
import { defer, fromEvent, map, NEVER } from 'rxjs';
import type { Observable } from 'rxjs';
import { showNotice } from './notice';
import type { BackPress, ConnectionType, Device, DeviceDescription, Orientation } from './platform';

/** What a browser tells of the device. It has no back button of its own and never runs low on memory. */
export class BrowserDevice implements Device {
  description: DeviceDescription = {
    type: 'Web',
    manufacturer: 'Web',
    model: 'Web',
    os: 'Web',
    osVersion: 'Web',
    uuid: 'Web',
  };

  readonly backPress: Observable<BackPress> = NEVER;
  readonly lowMemory: Observable<void> = NEVER;
  /**
   * The screen is asked only on subscription, and 'landscape-primary' becomes 'landscape'.
   */
  readonly orientationChange: Observable<Orientation> = defer(() =>
    fromEvent(screen.orientation, 'change'),
  ).pipe(map(() => (screen.orientation.type.startsWith('portrait') ? 'portrait' : 'landscape')));

  language(): string {
    // Adds the likely region where the browser names none: 'de' becomes 'de-Latn-DE' and gives
    // 'de-DE'.
    const { language, region } = new Intl.Locale(navigator.language).maximize();
    return region ? `${language}-${region}` : language;
  }

  connectionType(): ConnectionType {
    return navigator.onLine ? 'ethernet' : 'none';
  }

  exit(): void {
    window.close();
  }

  showToast(text: string, milliseconds: number): void {
    // The notice appears now; what showNotice returns is called when the time is over.
    setTimeout(showNotice(text), milliseconds);
  }
}
