import { Subject } from 'rxjs';
import type { BackPress, ConnectionType, Device, Orientation } from '../platform';

/** A device that does what a test tells it, and remembers what it was asked to do. */
export class TestDevice implements Device {
  readonly backPress = new Subject<BackPress>();
  readonly orientationChange = new Subject<Orientation>();
  readonly lowMemory = new Subject<void>();

  readonly description = {
    type: 'Phone',
    manufacturer: 'Maker',
    model: 'Model 1',
    os: 'Android',
    osVersion: '15',
    uuid: '00000000-0000-4000-8000-000000000000',
  };

  currentLanguage = 'en-US';
  connection: ConnectionType = 'wifi';
  hasExited = false;
  readonly toasts: { text: string; milliseconds: number }[] = [];

  language(): string {
    return this.currentLanguage;
  }

  connectionType(): ConnectionType {
    return this.connection;
  }

  exit(): void {
    this.hasExited = true;
  }

  showToast(text: string, milliseconds: number): void {
    this.toasts.push({ text, milliseconds });
  }

  /** As on a real phone, a press that nobody keeps for himself leaves the application. */
  pressBack(): void {
    let isKept = false;
    this.backPress.next({ preventDefault: () => (isKept = true) });
    if (!isKept) {
      this.exit();
    }
  }

  rotate(orientation: Orientation): void {
    this.orientationChange.next(orientation);
  }

  runLowOnMemory(): void {
    this.lowMemory.next();
  }
}
