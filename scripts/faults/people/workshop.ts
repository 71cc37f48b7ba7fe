/*
 * Runs the servers that a workshop day talks to, and reads from their journal who sent which part.
 * `create` prepares a temporary folder once, with the projects and a database of users. Each
 * `open` copies that database into a folder of its own, so days share the people but not what they
 * sent. The day's `close` removes its folder, and the workshop's `close` removes everything, so it
 * comes last.
 */
import { copyFile, cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDatabase } from '../../../peers/database.ts';
import { Identity } from '../../../peers/identity/identity.ts';
import { Journal } from '../../../peers/journal.ts';
import type { ChooseFault, JournalEntry } from '../../../peers/journal.ts';
import { createPeers } from '../../../peers/server.ts';
import { PROJECT } from './sample-actions.ts';

export const PASSWORD = 'Workshop-1';
/** Two of them have names that differ in one letter only, which files can't tell. */
export const PEOPLE = ['jörg', 'järg', 'ida'];
/** They have a user pool in common. */
export const PROJECTS = ['orders01', 'stock01'];

/** A document that left a device. */
export interface Sent {
  /**
   * The `sub` claim of the token that came with the request.
   */
  sender: string;
  project: string;
  part: string;
}

/** The servers of a workshop with two applications, and what they were sent. */
export class Workshop {
  private readonly folder: string;

  private constructor(folder: string) {
    this.folder = folder;
  }

  static async create(): Promise<Workshop> {
    const folder = await mkdtemp(join(tmpdir(), 'workshop-'));
    const workshop = new Workshop(folder);
    for (const code of PROJECTS) {
      await cp(PROJECT, join(folder, 'projects', code), { recursive: true });
    }
    const database = openDatabase(workshop.usersFile);
    const { users } = new Identity(database);
    for (const name of PEOPLE) {
      const email = `${name}@works.example`;
      users.add('users', { userName: name, name, email, password: PASSWORD, isTemporary: false });
    }
    // Closed before a day copies the file.
    database.close();
    return workshop;
  }

  /** Opens the servers for a day, whose back end is empty in the morning. */
  async open(chooseFault: ChooseFault) {
    const dayFolder = await mkdtemp(join(this.folder, 'day-'));
    const dataFile = join(dayFolder, 'peers.sqlite');
    await copyFile(this.usersFile, dataFile);
    const server = await createPeers({
      dataFile,
      projectsFolder: join(this.folder, 'projects'),
      journal: new Journal(chooseFault),
    });
    // Port 0 lets the system choose a free one, so the address is known only from here on.
    const address = await server.listen({ host: 'localhost', port: 0 });
    return {
      address,
      readSent: async () => {
        const entries = (await server.inject({ url: '/journal' })).json<JournalEntry[]>();
        return entries
          .filter(({ method, url }) => method === 'POST' && url.includes('/part_order'))
          .map(toSent);
      },
      close: async () => {
        // Connections that a device still holds open could keep `close` waiting.
        server.server.closeAllConnections();
        await server.close();
        await rm(dayFolder, { recursive: true, maxRetries: 5 });
      },
    };
  }

  close(): Promise<void> {
    return rm(this.folder, { recursive: true, maxRetries: 5 });
  }

  private get usersFile(): string {
    return join(this.folder, 'users.sqlite');
  }
}

/**
 * The claims are the second part of the token, between the dots. Without a token they are empty,
 * are read as `{}`, and the sender becomes `nobody`. In `/back-end/orders01/part_order` the piece
 * at index 2 is `orders01`.
 */
function toSent({ url, headers, body }: JournalEntry): Sent {
  const [, claims = ''] = String(headers['authorization']).split('.');
  const { sub = 'nobody' } = JSON.parse(Buffer.from(claims, 'base64url').toString() || '{}') as {
    sub?: string;
  };
  const { part } = body as { part: string };
  return { sender: sub, project: url.split('/')[2], part };
}
