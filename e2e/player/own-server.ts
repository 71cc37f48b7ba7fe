/*
 * Follows the instructions in README to run the peers behind nginx, with folder, ports and
 * certificate replaced so that it works beside other servers. The code blocks are taken from the
 * document itself, so a change there is tested as well. `followReadme` copies the builds, starts
 * the peers, makes the certificate and starts nginx, in that order, since each step needs what
 * came before. The returned object opens browsers that reach the sites only through nginx and ends
 * both servers.
 */
import { chromium } from '@playwright/test';
import type { BrowserContext } from '@playwright/test';
import { execFileSync, spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { preparePasswords } from '../../peers/identity/sample-passwords.ts';
import { readReach } from '../../peers/reach.ts';
import { createPeers } from '../../peers/server.ts';
import { findBrowser } from '../../scripts/browser.mjs';

const root = join(import.meta.dirname, '../..');
/** As Debian installs it. */
const nginx = '/usr/sbin/nginx';
/**
 * Looked up once when the module loads, so that a test can skip itself where nginx is missing.
 */
export const hasNginx = existsSync(nginx);

export interface OwnServer {
  /** Those that the operator reads in the terminal. */
  passwords: Map<string, string>;
  /** Starts a browser on another machine, for which "localhost" is somebody else. */
  openBrowser(name: string): Promise<BrowserContext>;
  /** Ends what the browsers can reach. */
  stopSites(): void;
  /**
   * Browsers from `openBrowser` are not closed by this; the caller has to do that.
   */
  close(): Promise<void>;
}

/** Does what README says about a server of one's own, word for word, but in a folder and at ports of its own. */
export async function followReadme(folder: string, projectsFolder: string): Promise<OwnServer> {
  const readme = await readFile(join(root, 'README.md'), 'utf8');
  // Cuts the document at its code fences and takes the first part that begins with the given text.
  // Rewording the start of such a block in README makes this undefined, and the setup then fails.
  const read = (start: string) => readme.split(/^```.*\n/m).find((text) => text.startsWith(start))!;

  // The builds are there already.
  const copying = read('npm run build').replace('npm run build', '').replaceAll('/srv', folder);
  // With -e the shell stops at the first command that fails, and the error reaches the test.
  execFileSync('sh', ['-ec', copying], { cwd: root });

  // Each match holds the whole line, the name and the value; the first is skipped below. The
  // service's settings thus go through the same reading as a real environment.
  const settings = read('[Unit]').matchAll(/^Environment="(\w+)=(.*)"$/gm);
  const { address, origins, isOpen } = readReach(
    Object.fromEntries([...settings].map(([, name, value]) => [name, value])),
  );
  const dataFile = join(folder, 'peers.sqlite');
  // Comes before the peers open the same data file.
  const passwords = preparePasswords(dataFile, isOpen);
  const peers = await createPeers({ dataFile, projectsFolder, address, visitors: { origins } });
  const peersAddress = new URL(await peers.listen({ host: 'localhost', port: 0 }));

  const port = await findPort();
  await makeCertificate(folder);
  // Points the blocks of README at this folder, at the free port and at the port the peers were
  // given. The certificate has to be in the folder already, because nginx reads it when it starts.
  const sites = read('ssl_certificate')
    .replaceAll(/\/srv|\/etc\/ssl/g, folder)
    .replaceAll('listen 443', `listen 127.0.0.1:${port}`)
    .replace('localhost:4300', `localhost:${peersAddress.port}`);
  const running = await startNginx(folder, sites);

  return {
    passwords,
    // The name becomes the profile's folder, so each machine needs its own. The rules lead every
    // .example host to nginx, whatever port the address means, and send localhost to a port of no
    // use, so a page that wrongly relies on localhost fails as it would elsewhere. The certificate
    // is self-signed, so its errors are ignored.
    openBrowser: (name) =>
      chromium.launchPersistentContext(join(folder, name), {
        executablePath: findBrowser(),
        args: [
          `--host-resolver-rules=MAP *.example 127.0.0.1:${port}, MAP localhost 127.0.0.1:9`,
          '--ignore-certificate-errors',
        ],
        locale: 'en-GB',
      }),
    stopSites: () => void running.kill(),
    async close() {
      // Does no harm if `stopSites` has already ended the process.
      running.kill();
      peers.server.closeAllConnections();
      await peers.close();
    },
  };
}

async function makeCertificate(folder: string): Promise<void> {
  // Splitting at spaces works because no value contains one. The key gets no passphrase, so nginx
  // can start without asking.
  const request = 'req -x509 -newkey rsa:2048 -nodes -subj /CN=player.example'.split(' ');
  const files = ['-keyout', 'player.key', '-out', 'player.crt'];
  execFileSync('openssl', [...request, ...files], { cwd: folder, stdio: 'ignore' });
}

/** With what Debian's own settings hold around the sites. */
async function startNginx(folder: string, sites: string): Promise<ChildProcess> {
  // The relative names for the process id, the request bodies and the errors count from the folder
  // given with -p. Staying in the foreground keeps the spawned process the one that `kill` ends;
  // as a daemon, nginx would go on without it.
  const file = join(folder, 'nginx.conf');
  await writeFile(
    file,
    `user root; daemon off; pid nginx.pid; events {}
    http { include /etc/nginx/mime.types; access_log off; client_body_temp_path bodies; ${sites} }`,
  );
  return spawn(nginx, ['-p', folder, '-c', file, '-e', 'errors'], { stdio: 'ignore' });
}

/**
 * Port 0 lets the system choose a free one. The listener is closed before the number is returned,
 * so that nginx can take the port.
 */
async function findPort(): Promise<number> {
  const server = createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}
