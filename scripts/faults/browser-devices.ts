/*
 * Serves a page with the bundled device program and drives that program in real browsers. The site
 * is built once, and each device opens its address with a profile folder of its own. Calls travel
 * into the page and their results come back as promises. A kill ends the browser but leaves the
 * profile, so that the next start finds the same data; only closing deletes it.
 */
import fastify from 'fastify';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { DeviceProgram, DeviceSettings } from '#lib/synchronisation/testing/device-program';
import { BrowserProcess } from '../../e2e/platform/browser-process.ts';
import { buildBrowserDevice, buildWorker } from './build-device.ts';
import type { Device } from './device.ts';

/**
 * Exists in the page, not in this process. Only functions that are handed to `evaluate` may use
 * it, since they run there.
 */
declare const device: DeviceProgram;

/** Serves the page that a device in a browser opens, and answers its address. */
export async function serveDevicePage(): Promise<{ address: string; close(): Promise<void> }> {
  const engine = fileURLToPath(import.meta.resolve('@sqlite.org/sqlite-wasm/sqlite3.wasm'));
  const files = {
    '/': {
      type: 'text/html',
      content: '<!doctype html><script type="module" src="device.js"></script>',
    },
    '/device.js': { type: 'text/javascript', content: await buildBrowserDevice() },
    '/sqlite.worker': { type: 'text/javascript', content: await buildWorker() },
    '/sqlite3.wasm': { type: 'application/wasm', content: await readFile(engine) },
  };
  const site = fastify();
  for (const [url, { type, content }] of Object.entries(files)) {
    site.get(url, (_, reply) => reply.type(type).send(content));
  }
  return {
    address: await site.listen({ host: 'localhost', port: 0 }),
    close: async () => {
      // Browsers keep connections open, which could hold up the closing.
      site.server.closeAllConnections();
      await site.close();
    },
  };
}

/** A device in a real browser, of which a kill takes everything but the disk. */
export class BrowserDevice implements Device {
  /**
   * These are made once but look up the browser at each call, so they also work after a restart.
   * While no browser runs, they answer undefined instead of a promise.
   */
  readonly save = this.ask('save');
  readonly read = this.ask('read');
  readonly keepPicture = this.ask('keepPicture');
  readonly keepFilm = this.ask('keepFilm');
  readonly readPictures = this.ask('readPictures');
  readonly synchronize = this.ask('synchronize');
  readonly origin: string;
  private readonly address: string;
  private readonly profile: string;
  private browser: BrowserProcess | undefined;
  private clockLead = 0;

  private constructor(address: string, profile: string) {
    this.address = address;
    this.origin = new URL(address).origin;
    this.profile = profile;
  }

  /** A new device at the address of the page. */
  static async create(address: string): Promise<BrowserDevice> {
    return new BrowserDevice(address, await mkdtemp(join(tmpdir(), 'device-')));
  }

  async start(settings: DeviceSettings): Promise<void> {
    this.browser = await BrowserProcess.start(this.profile);
    await this.browser.page.goto(this.address);
    // A new page has lost the lead that was set before, so it is set again before the program
    // starts.
    await this.setClockLead(this.clockLead);
    await this.browser.page.evaluate((values) => device.start(values), settings);
  }

  async setClockLead(milliseconds: number): Promise<void> {
    this.clockLead = milliseconds;
    // Without a browser the number is only remembered, and `start` applies it.
    await this.browser?.page.evaluate((value) => device.setClockLead(value), milliseconds);
  }

  async kill(): Promise<void> {
    await this.browser?.kill();
    this.browser = undefined;
  }

  /** Ends the browser and forgets its data. */
  async close(): Promise<void> {
    await this.kill();
    // Only after the kill, as a running browser still uses its profile.
    await rm(this.profile, { recursive: true });
  }

  private ask<Name extends keyof DeviceProgram>(name: Name): Device[Name] {
    const ask = (...values: unknown[]) =>
      this.browser?.page.evaluate(
        ([method, given]) =>
          (device[method as Name] as (...all: unknown[]) => unknown)(...(given as unknown[])),
        [name, values],
      );
    return ask as Device[Name];
  }
}
