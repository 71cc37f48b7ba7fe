import { distinctUntilChanged, filter, interval, map, share, Subject } from 'rxjs';
import type { Observable } from 'rxjs';
import { BrowserDevice } from './browser-device';
import { openDisk } from './disk';
import type { BackPress, ConnectionType } from './platform';

const MEMORY_CHECK_MILLISECONDS = 10_000;
const MEMORY_SHARE_THAT_IS_LOW = 0.9;
/** How browsers name the system that don't tell it as a fact. Some tablets call themselves computers. */
const SYSTEMS = { Android: /Android/, iOS: /iPhone|iPad|Macintosh/ };

/** Facts that only some browsers tell. */
interface PhoneNavigator extends Navigator {
  connection?: { type?: string };
  userAgentData?: {
    platform: string;
    mobile: boolean;
    getHighEntropyValues(names: string[]): Promise<{ model?: string; platformVersion?: string }>;
  };
}

interface MemoryUse {
  usedJSHeapSize: number;
  jsHeapSizeLimit: number;
}

/** A phone, seen through its browser. The browser's way back is the hardware back button. */
export class PhoneDevice extends BrowserDevice {
  private readonly backPresses = new Subject<BackPress>();
  override readonly backPress = this.backPresses.asObservable();

  override readonly lowMemory: Observable<void> = interval(MEMORY_CHECK_MILLISECONDS).pipe(
    map(() => this.isLowOnMemory()),
    distinctUntilChanged(),
    filter((isLow) => isLow),
    map(() => undefined),
    share(),
  );

  private readonly navigator: PhoneNavigator = navigator;

  /** `beforeExit` answers when all that must survive is on the disk. */
  constructor(private readonly beforeExit: () => Promise<unknown>) {
    super();
  }

  async start(): Promise<void> {
    this.catchBackPresses();
    await this.describe();
  }

  override connectionType(): ConnectionType {
    if (!navigator.onLine) {
      return 'none';
    }
    switch (this.navigator.connection?.type) {
      case 'cellular':
        return 'mobile';
      case 'ethernet':
        return 'ethernet';
      case 'bluetooth':
        return 'bluetooth';
      default:
        return 'wifi';
    }
  }

  /** Closes the window; where the browser keeps it open, an empty page stays. */
  override exit(): void {
    void this.beforeExit().finally(() => {
      window.close();
      location.replace('about:blank');
    });
  }

  /**
   * Stands on a second history entry, so that a way back is heard instead of leaving the page, and
   * returns to it before the press is told. The router hears of neither.
   */
  private catchBackPresses(): void {
    let isReturning = false;
    history.pushState(history.state, '');
    addEventListener(
      'popstate',
      (event) => {
        event.stopImmediatePropagation();
        isReturning = !isReturning;
        if (isReturning) {
          history.forward();
        } else {
          this.pressBack();
        }
      },
      { capture: true },
    );
  }

  private pressBack(): void {
    let isHandled = false;
    this.backPresses.next({ preventDefault: () => (isHandled = true) });
    if (!isHandled) {
      this.exit();
    }
  }

  private isLowOnMemory(): boolean {
    const { memory } = performance as Performance & { memory?: MemoryUse };
    return !!memory && memory.usedJSHeapSize > memory.jsHeapSizeLimit * MEMORY_SHARE_THAT_IS_LOW;
  }

  private async describe(): Promise<void> {
    const facts = this.navigator.userAgentData;
    const details = await facts?.getHighEntropyValues(['model', 'platformVersion']);
    this.description = {
      type: facts?.mobile === false ? 'Tablet' : 'Phone',
      manufacturer: 'unknown',
      model: details?.model || 'unknown',
      os: facts?.platform ?? this.guessSystem(),
      osVersion: details?.platformVersion ?? 'unknown',
      uuid: await this.identifier(),
    };
  }

  private guessSystem(): string {
    const { userAgent } = this.navigator;
    const guess = Object.entries(SYSTEMS).find(([, name]) => name.test(userAgent));
    return guess?.[0] ?? 'unknown';
  }

  /** Made up at the first start and kept. */
  private async identifier(): Promise<string> {
    const disk = await openDisk();
    const known = await disk.get('device', 'uuid');
    if (typeof known === 'string') {
      return known;
    }
    const made = crypto.randomUUID();
    await disk.put('device', made, 'uuid');
    return made;
  }
}
