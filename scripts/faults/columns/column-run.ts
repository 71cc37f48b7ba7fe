import type { DocumentRecord } from '#lib/documents/document-types';
import { BackEnd } from '../../../peers/back-end/back-end.ts';
import type { ProjectTables } from '../../../peers/back-end/project-tables.ts';
import { createPeers } from '../../../peers/server.ts';
import type { Device } from '../device.ts';
import { Random } from '../random.ts';
import type { Time } from '../time.ts';
import { PROJECT_VERSIONS } from './project-versions.ts';
import type { Answer, ProjectVersion } from './project-versions.ts';

const CODE = 'columns';
const [OLDEST] = PROJECT_VERSIONS;
const NEWEST = PROJECT_VERSIONS[PROJECT_VERSIONS.length - 1];

interface User {
  name: string;
  device: Device;
  version: ProjectVersion;
}

/**
 * Lets two people fill in documents while their devices get other versions of a project, whose columns come, go and get
 * other names. Either the back end has them first, and devices also go back to older ones, or it follows whenever it likes.
 */
export class ColumnRun {
  /** What happened, for those who look for the reason of a failure. */
  readonly history: string[] = [];
  /** The tables of the back end, from the start of the run on. */
  tables!: ProjectTables;
  private readonly random: Random;
  private readonly time: Time;
  private readonly users: User[];
  private readonly isBackEndFirst: boolean;
  private readonly backEnd = new BackEnd(
    { schema: async () => OLDEST, documents: async () => ({}) },
    { now: () => Date.now() + this.elapsed },
  );
  private apiBaseUrl = '';
  /** How far the run is ahead of the true time, in milliseconds. */
  private elapsed = 0;
  private texts = 0;
  /** What was typed last, by the label of the document and the answer. Only one person changes each. */
  private readonly typed = new Map<string, string>();

  constructor(seed: number, devices: readonly Device[], time: Time) {
    this.random = new Random(seed);
    this.time = time;
    this.isBackEndFirst = this.random.chance(0.5);
    this.users = devices.map((device, index) => ({
      name: `user ${index + 1}`,
      device,
      version: OLDEST,
    }));
  }

  /** Fails when something is gone that somebody has typed into a column that is still there. */
  play(): Promise<void> {
    return this.time.during(() => this.playToEnd());
  }

  private async playToEnd(): Promise<void> {
    const server = await createPeers({
      dataFile: ':memory:',
      projectsFolder: import.meta.dirname,
      backEnd: this.backEnd,
    });
    try {
      const address = await server.listen({ host: 'localhost', port: 0 });
      this.apiBaseUrl = `${address}/back-end/${CODE}/`;
      this.tables = (await this.backEnd.open(CODE)).tables;
      if (this.isBackEndFirst) {
        this.follow(NEWEST);
      }
      for (const user of this.users) {
        await this.start(user, OLDEST);
      }
      for (let steps = this.random.between(10, 40); steps > 0; steps--) {
        await this.leap();
        await this.step();
      }
      await this.settle();
      await this.check();
    } finally {
      server.server.closeAllConnections();
      await server.close();
    }
  }

  private async step(): Promise<void> {
    const user = this.random.pick(this.users);
    const choice = this.random.next();
    if (choice < 0.3) {
      await this.synchronize(user);
    } else if (choice < 0.45) {
      const oldest = this.isBackEndFirst ? 0 : PROJECT_VERSIONS.indexOf(user.version);
      await this.start(user, this.random.pick(PROJECT_VERSIONS.slice(oldest)));
    } else if (choice < 0.55) {
      this.follow(this.random.pick(PROJECT_VERSIONS));
    } else {
      await this.type(user);
    }
  }

  private async start(user: User, version: ProjectVersion): Promise<void> {
    this.tell(`${user.name} gets version ${PROJECT_VERSIONS.indexOf(version)}`);
    user.version = version;
    const migrations = Object.values(version.migrations);
    await user.device.start({ migrations, apiBaseUrl: this.apiBaseUrl });
    await user.device.setClockLead(this.elapsed);
  }

  /** As after a push, or when somebody asks for it. */
  private follow(version: ProjectVersion): void {
    const isPushed = this.random.chance(0.7);
    this.tell(`the back end ${isPushed ? 'adds' : 'follows'} ${PROJECT_VERSIONS.indexOf(version)}`);
    if (isPushed) {
      this.tables.extend(version);
    } else {
      this.tables.follow(version);
    }
  }

  /** Fills in a new document, or changes one answer of another. */
  private async type(user: User): Promise<void> {
    const { device, version } = user;
    const answers = Object.keys(version.columns) as Answer[];
    const text = `text ${++this.texts}`;
    const row = this.random.chance(0.7) ? this.random.pick(await device.read('visit')) : undefined;
    const label = String(row?.['label'] ?? `visit ${this.texts}`);
    const own = answers.filter((each) => this.ownerOf(label, each) === user);
    const answer = this.random.pick(own);
    if (!answer) {
      return;
    }
    const column = version.columns[answer] as string;
    await device.save('visit', { label, [column]: text }, row);
    this.typed.set(`${label}, ${answer}`, text);
    this.tell(`${user.name} types ${text} into ${column} of ${label}`);
  }

  private ownerOf(label: string, answer: Answer): User {
    return this.users[(label.length + label.charCodeAt(label.length - 1) + answer.length) % 2];
  }

  private async synchronize({ name, device }: User): Promise<void> {
    this.tell(`${name} synchronises`);
    const table = {
      name: 'visit',
      pullSuffix: 'visit/documents',
      postSuffix: 'visit',
      putSuffix: 'visit/',
    };
    const failure = await device.synchronize({ username: "''", password: "''", tables: [table] });
    if (failure) {
      throw new Error(`${name} is stuck: ${failure}`);
    }
  }

  private async leap(): Promise<void> {
    this.elapsed += this.random.between(40, 6000) * 1000;
    await Promise.all(this.users.map(({ device }) => device.setClockLead(this.elapsed)));
  }

  /** In the end all have the newest version, and have synchronised. */
  private async settle(): Promise<void> {
    this.follow(NEWEST);
    for (const user of this.users) {
      await this.start(user, NEWEST);
    }
    for (const user of [...this.users, ...this.users, ...this.users]) {
      await this.leap();
      await this.synchronize(user);
    }
  }

  private async check(): Promise<void> {
    const sides = [
      { name: 'the back end', rows: this.tables.all('visit') },
      ...(await Promise.all(
        this.users.map(async ({ name, device }) => ({ name, rows: await device.read('visit') })),
      )),
    ];
    for (const [place, text] of this.typed) {
      const [label, answer] = place.split(', ');
      const column = NEWEST.columns[answer as Answer];
      for (const { name, rows } of sides) {
        const found = rows.find((row) => row['label'] === label) as DocumentRecord | undefined;
        if (column && found?.[column] !== text) {
          throw new Error(`${name} has "${found?.[column]}" as ${place} in place of "${text}"`);
        }
      }
    }
  }

  private tell(event: string): void {
    this.history.push(event);
  }
}
