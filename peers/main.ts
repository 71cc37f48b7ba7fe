/*
 * Starts the whole installation on one machine: the configuration server and, with
 * --with-applications, three sites beside it. The steps build on each other: settings are read,
 * the .run folder is claimed, a named project is opened, the sample passwords are prepared, and
 * only then do servers listen. At the end it prints the addresses, who can reach them and how to
 * sign in. Expected failures before that end the process with a plain message and exit code 1.
 */
import { mkdirSync, readFileSync } from 'node:fs';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { readPackageKey } from '../scripts/package-key.ts';
import { closeAtEnd } from './closing.ts';
import { claimFolder } from './folder-in-use.ts';
import { preparePasswords } from './identity/sample-passwords.ts';
import { sampleUsers } from './identity/sample-users.ts';
import { openProject } from './new-project.ts';
import { readReach } from './reach.ts';
import type { Reach } from './reach.ts';
import { createPeers } from './server.ts';
import { createSite } from './site.ts';

const root = join(import.meta.dirname, '..');
const { host, address, origins, isOpen } = readSettings();
/**
 * The sites take the ports 100, 99 and 98 below this one: 4200, 4201 and 4202 for 4300.
 */
const port = Number(process.env['PORT'] ?? 4300);
/** One PEM file with a key and its certificate: phones keep data at https addresses only. */
const certificate = process.env['CERTIFICATE'] && readFileSync(process.env['CERTIFICATE']);
const https = certificate ? { key: certificate, cert: certificate } : null;
/**
 * The first argument that is not an option names the project, so options may stand before or after
 * it.
 */
const [project] = process.argv.slice(2).filter((argument) => !argument.startsWith('--'));
const projectsFolder = join(import.meta.dirname, 'projects');
const sites = process.argv.includes('--with-applications')
  ? [
      { name: 'In the browser', folder: 'dist/web', port: port - 100 },
      { name: 'As on a phone', folder: 'dist/phone', port: port - 99 },
      { name: 'Designer', folder: 'dist/web', port: port - 98, configDisplay: true },
    ]
  : [];

mkdirSync(join(root, '.run'), { recursive: true });
// Comes before the database is opened, so a refused claim ends the program while the data is still
// untouched.
await claimFolder(join(root, '.run')).catch(giveUp);
const dataFile = join(root, '.run/peers.sqlite');
if (project) {
  console.log(await openProject(dataFile, projectsFolder, project).catch(giveUp));
}
/**
 * Has to run before the servers listen: when others can reach them, it replaces the well-known
 * passwords. It opens the database and closes it again by itself.
 */
const passwords = preparePasswords(dataFile, isOpen);
const peers = await createPeers({
  dataFile,
  projectsFolder,
  address,
  visitors: { ports: sites.map((site) => site.port), origins },
  reviewsFiles: sites.length > 0,
  phonePort: sites.find((site) => site.folder === 'dist/phone')?.port,
  https,
});
/**
 * closeAtEnd gets this very array, and each site is pushed onto it before it listens.
 */
const servers = [peers];
closeAtEnd(servers);

try {
  await peers.listen({ host, port });
  for (const site of sites) {
    // A project or a designer display is added only when there is one; otherwise the setting is
    // absent and not undefined.
    const settings = {
      production: false,
      installation: { packageKey: readPackageKey().publicKey },
      ...(project && { defaultProjectCode: project }),
      ...(site.configDisplay && { configDisplay: true }),
    };
    const server = await createSite(join(root, site.folder), port, settings, https, address);
    servers.push(server);
    await server.listen({ host, port: site.port });
  }
} catch (error) {
  // Only a taken port gets a hint, with the number from the error, since any of the four may be
  // the one. Other errors are thrown on.
  if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') {
    console.error(
      `Port ${(error as NodeJS.ErrnoException & { port: number }).port} is taken. ` +
        'Stop the program that uses it, or choose another one: PORT=5300 npm start',
    );
    process.exit(1);
  }
  throw error;
}

console.log();
for (const server of [...sites, { name: 'Configuration server', port }]) {
  console.log(`${server.name.padEnd(23)}${https ? 'https' : 'http'}://${getName()}:${server.port}`);
}
console.log(`\n${tellReach()}`);
const [user] = sampleUsers.users;
const [designer] = sampleUsers.designers;
/**
 * The map lacks people who chose their own password, so a phrase takes the place of the password.
 */
const passwordOf = (userName: string) =>
  passwords.get(userName) ?? 'with the password that you chose';
console.log(`\nSign in to applications: ${user.email}, ${passwordOf(user.userName)}`);
console.log(`Sign in to the designer: ${designer.userName}, ${passwordOf(designer.userName)}`);
console.log('\nStop with Ctrl+C.');

function readSettings(): Reach {
  try {
    return readReach(process.env);
  } catch (error) {
    return giveUp(error as Error);
  }
}

/**
 * Returns never, which lets it stand in a catch without changing the type of the awaited value.
 */
function giveUp({ message }: Error): never {
  console.error(message);
  process.exit(1);
}

/**
 * An open installation on localhost can only be reached by way of a web server in front of it,
 * hence the separate text.
 */
function tellReach(): string {
  if (!isOpen) {
    return 'Only this machine can reach them.';
  }
  return host === 'localhost'
    ? `Everybody can reach them through your web server${address ? `: ${address}` : '.'}`
    : 'Everybody in your network can open these, and reach the servers behind them.';
}

/** The name by which others reach this machine, when they may. */
function getName(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
  const outer = addresses.find(({ family, internal }) => family === 'IPv4' && !internal);
  return host === '0.0.0.0' ? (outer?.address ?? 'localhost') : host;
}
