// The bundle of a headless designer takes these wherever it names what a browser gives to its pages.

/** What all tabs of a browser share. */
export interface Browser {
  name: string;
  indexedDB: IDBFactory;
  settings: Map<string, string>;
}

let browserName: string;
export let indexedDB: IDBFactory;
export let sessionStorage: Record<string, string> = {};

/** Makes this program a tab of the browser, a new one or one that goes on. */
export function openTab(browser: Browser, isNew: boolean): void {
  ({ indexedDB, name: browserName } = browser);
  sessionStorage = isNew ? {} : sessionStorage;
}

class BrowserChannel extends globalThis.BroadcastChannel {
  private isClosed = false;

  constructor(name: string) {
    super(`${browserName} ${name}`);
  }

  override close(): void {
    this.isClosed = true;
    super.close();
  }

  /** What was under way when its page was closed goes on here, and reaches nobody. */
  override postMessage(message: unknown): void {
    if (!this.isClosed) {
      super.postMessage(message);
    }
  }
}

export { BrowserChannel as BroadcastChannel };
