/*
 * Starts the browser of WebKitGTK through its WebDriver server and wraps it as an Engine. The
 * proxy comes first, as its port is needed for the driver and for the browser's arguments; then
 * the driver, and last the session. Later commands are HTTP requests under the path of that
 * session.
 */
import { spawn } from 'node:child_process';
import type { AddressInfo } from 'node:net';
import { expect } from '@playwright/test';
import { startPatchingProxy } from './patching-proxy.ts';
import type { Engine } from './visitor.ts';

const BROWSER = '/usr/lib/x86_64-linux-gnu/webkit2gtk-4.1/MiniBrowser';

/** Starts the browser of WebKitGTK and steers it by WebDriver. It keeps nothing over its end. */
export async function startWebKit(): Promise<Engine> {
  const proxy = await startPatchingProxy('private-files.js');
  const { port: proxyPort } = proxy.address() as AddressInfo;
  const port = proxyPort + 1;
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], { stdio: 'ignore' });
  const ask = async (method: string, path: string, body?: object): Promise<unknown> => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      body: body && JSON.stringify(body),
    });
    const { value } = (await response.json()) as { value: unknown };
    if (!response.ok) {
      throw new Error(`${path}: ${JSON.stringify(value)}`);
    }
    return value;
  };
  // The driver needs a moment before it listens, so the question is repeated until it is answered.
  await expect(() => ask('GET', '/status')).toPass();
  const args = [
    '--automation',
    '--features=+FileSystem,+StorageAPI',
    `--proxy=http://127.0.0.1:${proxyPort}`,
  ];
  const alwaysMatch = { 'webkitgtk:browserOptions': { binary: BROWSER, args } };
  const { sessionId } = (await ask('POST', '/session', { capabilities: { alwaysMatch } })) as {
    sessionId: string;
  };
  const session = `/session/${sessionId}`;
  await ask('POST', `${session}/window/rect`, { width: 1280, height: 900 });
  return {
    open: async (url) => void (await ask('POST', `${session}/url`, { url })),
    // The script ends when its last argument is called, here tell. A rejected expression is
    // answered as the text of its error and does not throw.
    evaluate: (expression) =>
      ask('POST', `${session}/execute/async`, {
        script: `const [tell] = arguments; Promise.resolve(${expression}).then(tell, (error) => tell(String(error)))`,
        args: [],
      }),
    perform: async (type, actions) =>
      void (await ask('POST', `${session}/actions`, { actions: [{ type, id: type, actions }] })),
    async close() {
      await ask('DELETE', session);
      driver.kill();
      // Open connections are cut first, because close alone would wait for them to end.
      proxy.closeAllConnections();
      proxy.close();
    },
  };
}
