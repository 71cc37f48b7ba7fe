import type { Orientation, ScreenRotation } from './platform';

type LockableOrientation = ScreenOrientation & { lock?(orientation: string): Promise<void> };

/** The rotation of the screen. Browsers let only an installed application hold it. */
export class PhoneRotation implements ScreenRotation {
  hold(orientation: Orientation | 'current'): void {
    const screenOrientation: LockableOrientation = screen.orientation;
    const target = orientation === 'current' ? screenOrientation.type : orientation;
    screenOrientation
      .lock?.(target)
      .catch((error: unknown) => console.warn('The screen cannot be held', error));
  }

  release(): void {
    screen.orientation.unlock();
  }
}
