import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { readPackageKey } from '../scripts/package-key.ts';
import { sampleUsers } from './identity/sample-users.ts';
import { createPeers } from './server.ts';
import { createSite } from './site.ts';

const root = join(import.meta.dirname, '..');
const host = process.env['HOST'] ?? 'localhost';
const port = Number(process.env['PORT'] ?? 4300);
const sites = process.argv.includes('--with-applications')
  ? [
      { name: 'In the browser', folder: 'dist/web', port: port - 100 },
      { name: 'As on a phone ', folder: 'dist/phone', port: port - 99 },
      { name: 'Designer      ', folder: 'dist/web', port: port - 98, configDisplay: true },
    ]
  : [];

mkdirSync(join(root, '.run'), { recursive: true });
const peers = await createPeers({
  dataFile: join(root, '.run/peers.sqlite'),
  projectsFolder: join(import.meta.dirname, 'projects'),
  phonePort: sites.find((site) => site.folder === 'dist/phone')?.port,
});

try {
  await peers.listen({ host, port });
  for (const site of sites) {
    const server = await createSite(join(root, site.folder), port, {
      production: false,
      installation: { packageKey: readPackageKey().publicKey },
      ...(site.configDisplay && { configDisplay: true }),
    });
    await server.listen({ host, port: site.port });
  }
} catch (error) {
  if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') {
    console.error(
      `Port ${(error as NodeJS.ErrnoException & { port: number }).port} is taken. ` +
        'Stop the program that uses it, or choose another one: PORT=5300 npm start',
    );
    process.exit(1);
  }
  throw error;
}

console.log(`\nConfiguration server   http://${host}:${port}`);
for (const site of sites) {
  console.log(`${site.name}         http://${host}:${site.port}`);
}
const [user] = sampleUsers.users;
const [designer] = sampleUsers.designers;
console.log(`\n"Parts orders" asks who you are: ${user.email}, ${user.password}`);
console.log(`The designer does, too:         ${designer.userName}, ${designer.password}`);
console.log('\nStop with Ctrl+C.');
