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
  constructor(name: string) {
    super(`${browserName} ${name}`);
  }
}

export { BrowserChannel as BroadcastChannel };
