/*
 * Runs a small server program under a shell, as npm would, and stops one of the two by a signal.
 * SQLite keeps a "-wal" file beside an open database in WAL mode and deletes it when the last
 * connection closes, so its disappearance shows that the databases were closed.
 */
import { afterEach, expect, it } from 'vitest';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const program = `
  import { closeAtEnd } from './peers/closing.ts';
  import { createPeers } from './peers/server.ts';
  const peers = await createPeers({ dataFile: process.env.FILE, projectsFolder: 'peers/projects' });
  closeAtEnd([peers]);
  await peers.listen({ port: 0 });
  console.log(process.pid);
`;
let folder: string;
afterEach(() => rm(folder, { recursive: true }));

it.each([
  { who: 'the program', signal: 'SIGTERM' },
  { who: 'the program', signal: 'SIGINT' },
  { who: 'the shell that npm put before it', signal: 'SIGTERM' },
] as const)('closes the databases when $who gets $signal', async ({ who, signal }) => {
  folder = await mkdtemp(join(tmpdir(), 'closing-'));
  const file = join(folder, 'peers.sqlite');
  // The last command keeps the shell from becoming the program.
  const shell = spawn('node --input-type=module -e "$PROGRAM"; true', {
    shell: true,
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, PROGRAM: program, FILE: file, npm_lifecycle_event: 'peers' },
  });
  // The program prints its pid only once it listens, so the signal can't come before closeAtEnd
  // has its handlers.
  const [pid] = await once(shell.stdout, 'data');
  expect(existsSync(`${file}-wal`)).toBe(true);
  // When only the shell dies, the program notices by its changed parent, which it looks for every
  // 500 ms.
  process.kill(who === 'the program' ? Number(pid) : shell.pid!, signal);
  await expect.poll(() => existsSync(`${file}-wal`), { timeout: 5000 }).toBe(false);
  await expect.poll(() => isRunning(Number(pid)), { timeout: 5000 }).toBe(false);
});

function isRunning(pid: number): boolean {
  try {
    // Signal 0 reaches nobody: kill only looks for the process, and throws when there is none.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
