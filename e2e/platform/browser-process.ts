import { spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { chromium } from '@playwright/test';
import type { Browser, Page } from '@playwright/test';
import { findBrowser } from '../../scripts/browser.mjs';

/** A browser of its own that a test may kill, with a profile folder that survives it. */
export class BrowserProcess {
  readonly page: Page;
  private readonly child: ChildProcess;

  private constructor(child: ChildProcess, browser: Browser) {
    this.child = child;
    this.page = browser.contexts()[0].pages()[0];
  }

  static async start(profile: string): Promise<BrowserProcess> {
    const path = findBrowser();
    if (!path) {
      throw new Error('There is no browser');
    }
    const child = spawn(
      path,
      [
        '--headless',
        ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
        '--no-first-run',
        '--remote-debugging-port=0',
        `--user-data-dir=${profile}`,
        'about:blank',
      ],
      // A group of its own, so that its helpers die with it.
      { detached: true, stdio: ['ignore', 'ignore', 'pipe'] },
    );
    const address = await new Promise<string>((resolve, reject) => {
      let output = '';
      child.stderr.on('data', (text) => {
        output += text;
        const [, found] = /listening on (ws:\S+)/.exec(output) ?? [];
        if (found) {
          resolve(found);
        }
      });
      child.once('exit', () => reject(new Error(`The browser ended: ${output}`)));
    });
    return new BrowserProcess(child, await chromium.connectOverCDP(address));
  }

  /** Ends all its processes at once, without a chance to write anything more. */
  async kill(): Promise<void> {
    const end = once(this.child, 'exit');
    process.kill(-Number(this.child.pid), 'SIGKILL');
    await end;
  }
}
