import { isDeepStrictEqual } from 'node:util';
import type { DocumentRecord } from '#lib/documents/document-types';
import { BackEnd } from '../../peers/back-end/back-end.ts';
import { Journal } from '../../peers/journal.ts';
import type { Switch } from '../../peers/journal.ts';
import { createPeers } from '../../peers/server.ts';
import { MANNERS } from './back-ends/manners.ts';
import type { Manners } from './back-ends/manners.ts';
import type { Office } from './back-ends/office.ts';
import { PlainBackEnd } from './back-ends/plain-back-end.ts';
import { Changes } from './changes.ts';
import type { ChangedRow } from './changes.ts';
import {
  hasAbsentPictures,
  readContent,
  readContents,
  sideOfBackEnd,
  sideOfDevice,
  sideOfUser,
} from './contents.ts';
import type { Side } from './contents.ts';
import type { Device } from './device.ts';
import { Random } from './random.ts';
import { EARLIER_SCHEMA, getSynchronisation, SCHEMA, TABLES } from './sample-tables.ts';
import type { TableName } from './sample-tables.ts';
import type { Time } from './time.ts';
import { Versions } from './versions.ts';

const FAULTS: Omit<Switch, 'path'>[] = [
  { lostRequest: true },
  { lostReply: 'whole' },
  { lostReply: 'half' },
  { status: 500 },
  { lateStatus: 500 },
  { status: 403 },
];

/** What a sign-in page or a proxy may answer in place of JSON. */
const MALFORMED = { status: 200, text: '<html>Sign in</html>' };

/** After the third time that all have synchronised, nobody may have anything new. */
const MOST_ROUNDS = 4;

interface Participant {
  device: Device;
  side: Side;
  settings: object;
  /** In milliseconds before the true time. */
  clockLead: number;
  /** Ends when no synchronisation is under way. */
  synchronisation: Promise<unknown>;
}

/**
 * Lets two devices and a back end change documents at random while requests get lost, answers fail and
 * applications are killed. When that is over, all of them have to hold the same.
 */
export class FaultRun {
  /** What happened, for those who look for the reason of a failure. */
  readonly history: string[] = [];
  private readonly random: Random;
  /** How often everybody rests before the next thing happens. In some runs most happens at once. */
  private readonly calm: number;
  private readonly faults: Random;
  private readonly changes: Changes;
  private readonly time: Time;
  private readonly versions = new Versions();
  private readonly participants: Participant[];
  private readonly backEnd = new BackEnd(
    { schema: async () => this.schema, documents: async () => ({}) },
    { now: () => this.now() },
  );
  private readonly manners: Manners;
  private readonly plainBackEnd: PlainBackEnd;
  private office!: Office;
  /** What our own back end follows. */
  private schema: typeof EARLIER_SCHEMA = SCHEMA;
  private apiBaseUrl = '';
  private isFaulty = true;
  /** Whether nothing that is sent arrives. */
  private isInTunnel = false;
  /** The addresses of documents that the back end refuses, whatever they say. */
  private readonly refused = new Set<string>();
  private sentDocuments = 0;
  /** How far the run is ahead of the true time, in milliseconds. */
  private elapsed = 0;

  constructor(seed: number, devices: readonly Device[], time: Time, manners = MANNERS['ours']) {
    this.random = new Random(seed);
    this.manners = manners;
    this.plainBackEnd = new PlainBackEnd(manners, () => this.now());
    this.calm = this.random.pick([0.2, 0.6]);
    this.time = time;
    // Requests come in any order, and must not change what the users do.
    this.faults = new Random(-seed);
    this.changes = new Changes(this.random);
    this.participants = devices.map((device, index) => ({
      device,
      side: sideOfDevice(`device ${index + 1}`, device, () => this.office),
      settings: getSynchronisation(`user ${index + 1}`, this.random.chance(0.7)),
      clockLead: this.random.pick([0, 0, 1, -1]) * 60 * 60 * 1000,
      synchronisation: Promise.resolve(),
    }));
  }

  /** Fails when something got lost, or came twice. */
  play(): Promise<void> {
    return this.time.during(() => this.playToEnd());
  }

  private async playToEnd(): Promise<void> {
    const server = await createPeers({
      dataFile: ':memory:',
      visitors: { origins: this.participants.flatMap(({ device }) => device.origin ?? []) },
      projectsFolder: import.meta.dirname,
      backEnd: this.backEnd,
      journal: new Journal((method, url) => this.chooseFault(method, url)),
    });
    try {
      await server.register((scope) => this.plainBackEnd.register(scope));
      const address = await server.listen({ host: 'localhost', port: 0 });
      const { isOurs, hasLateColumn } = this.manners;
      this.schema = hasLateColumn ? EARLIER_SCHEMA : SCHEMA;
      this.apiBaseUrl = `${address}/${isOurs ? 'back-end/faults' : 'plain'}/`;
      this.office = isOurs ? await this.backEnd.open('faults') : this.plainBackEnd;
      for (const participant of this.participants) {
        await this.start(participant);
      }
      const steps = this.random.between(10, 40);
      const columnComesAt = this.random.between(0, steps);
      for (let step = 0; step < steps; step++) {
        await this.passTime();
        await this.step();
        if (step === columnComesAt) {
          await this.addColumn();
        }
      }
      await this.addColumn();
      for (const participant of this.participants) {
        await this.synchronizeUntilKilled(participant);
      }
      await this.settle();
      await this.compare();
    } finally {
      server.server.closeAllConnections();
      await server.close();
    }
  }

  /** The back end has all columns from now on. */
  private async addColumn(): Promise<void> {
    this.history.push('the back end has all columns');
    this.schema = SCHEMA;
    this.plainBackEnd.tables.addColumn();
    await this.backEnd.open('faults');
  }

  /** The true time, in milliseconds. */
  private now(): number {
    return Date.now() + this.elapsed;
  }

  private chooseFault(method: string, url: string): Omit<Switch, 'path'> | undefined {
    if (method === 'POST') {
      this.sentDocuments++;
    }
    const fault = this.isFaulty && method !== 'OPTIONS' ? this.pickFault(method, url) : {};
    this.history.push(`${method} ${url} ${JSON.stringify(fault)}`);
    const delay = this.time.isOnRequests ? 0 : this.faults.between(0, this.time.longestWay);
    return { delay: this.isFaulty ? delay : 0, ...fault };
  }

  private pickFault(method: string, url: string): Omit<Switch, 'path'> {
    if (method === 'POST' && this.isInTunnel) {
      return { lostRequest: true };
    }
    if (method === 'POST' && this.faults.chance(0.02)) {
      this.refused.add(url);
    }
    if (this.refused.has(url)) {
      return { status: 422 };
    }
    if (url.endsWith(`/${this.manners.cutTable}/documents`) && this.faults.chance(0.9)) {
      return { lostReply: 'half' };
    }
    if (url.endsWith('/documents') && this.faults.chance(0.06)) {
      return this.faults.pick([{ leavesOut: true }, MALFORMED]);
    }
    return this.faults.chance(0.1) ? this.faults.pick(FAULTS) : {};
  }

  private async step(): Promise<void> {
    const participant = this.random.pick(this.participants);
    const choice = this.random.next();
    if (choice < 0.3) {
      await participant.synchronisation;
      // It goes on while others and its own user work.
      const document = this.random.chance(0.15) ? await this.pickDocument(participant) : undefined;
      participant.synchronisation = this.synchronize(participant, document).catch(() => null);
    } else if (choice < 0.35) {
      await this.synchronizeUntilKilled(participant);
    } else if (choice < 0.38) {
      await this.fileAlike(participant);
    } else if (choice < 0.41) {
      await this.fileTogether();
    } else if (choice < 0.44) {
      await this.illustrateTogether();
    } else if (choice < 0.47) {
      await this.changeTogether();
    } else if (choice < 0.5) {
      await this.fillInTunnel(participant);
    } else if (choice < 0.53) {
      await this.removeInUpload(participant);
    } else if (choice < 0.6) {
      await this.store(sideOfBackEnd(this.office), async () =>
        this.changes.changeOnBackEnd(this.office),
      );
    } else {
      await this.store(participant.side, () => this.changes.changeOnDevice(participant.device));
    }
  }

  private async start({ device, clockLead }: Participant): Promise<void> {
    await device.start({
      migrations: Object.values(SCHEMA.migrations),
      apiBaseUrl: this.apiBaseUrl,
    });
    await device.setClockLead(this.elapsed + clockLead);
  }

  private async pickDocument({ side }: Participant): Promise<DocumentRecord | undefined> {
    const rows = await side.read(this.random.pick(TABLES));
    return this.random.pick(rows.filter((row) => !row['xxx_deleted']));
  }

  /** What a device sends gets lost. A good while later somebody else stores the same as its user. */
  private async fileAlike(participant: Participant): Promise<void> {
    await participant.synchronisation;
    this.isInTunnel = true;
    await this.synchronize(participant);
    this.isInTunnel = false;
    await this.leap(100);
    const row = await this.changes.fileAlike(participant.device, this.office);
    if (row) {
      await this.store(sideOfBackEnd(this.office), async () => row);
      await this.leap(100);
    }
  }

  /** Two people file the same words within seconds. What the first one sends gets lost. Then each changes his title. */
  private async fileTogether(): Promise<void> {
    const { participants, changes } = this;
    const [first, second] = this.random.chance(0.5) ? participants : participants.toReversed();
    await Promise.all([first.synchronisation, second.synchronisation]);
    const file = async ({ device, side }: Participant, words: DocumentRecord) => {
      const after = await device.save('visit', words);
      await this.store(side, async () => ({ after }));
      return after;
    };
    // Whoever has been there before knows how the back end dates documents.
    for (const participant of participants) {
      await file(participant, changes.createWords());
    }
    await this.leap(10);
    this.isFaulty = false;
    for (const participant of [...participants, ...participants]) {
      await this.synchronize(participant);
    }
    this.isFaulty = true;
    const words = changes.createSharedWords();
    const firstRow = await file(first, words);
    this.isInTunnel = true;
    const sending = this.synchronize(first);
    await this.time.wait(this.random.between(2500, 3000));
    const secondRow = await file(second, words);
    await sending;
    this.isInTunnel = false;
    for (const participant of [second, first]) {
      if (this.manners.datesItself) {
        // Such a back end tells them apart only by when they came in.
        await this.leap(10);
      }
      await this.synchronize(participant);
    }
    await this.changeTitle(first, 'visit', ({ xxx_id }) => xxx_id === firstRow.xxx_id);
    await this.changeTitle(second, 'visit', ({ xxx_id }) => xxx_id === secondRow.xxx_id);
  }

  /** Two people add pictures or films to one customer. Then one of them changes the title. */
  private async illustrateTogether(): Promise<void> {
    let key: unknown;
    for (const participant of this.participants) {
      await participant.synchronisation;
      await this.synchronize(participant);
      const change = await this.changes.illustrate(participant.device, key);
      if (!change) {
        return;
      }
      await this.store(participant.side, async () => change);
      await this.synchronize(participant);
      key = change.after['api_id'];
    }
    const participant = this.random.pick(this.participants);
    await this.synchronize(participant);
    await this.changeTitle(participant, 'customer', ({ api_id }) => api_id === key);
  }

  /** Somebody takes a picture, and removes it while it is on its way. */
  private async removeInUpload(participant: Participant): Promise<void> {
    const { device, side } = participant;
    await participant.synchronisation;
    const taken = await this.changes.illustrate(device, undefined, 0);
    if (!taken) {
      return;
    }
    await this.store(side, async () => taken);
    participant.synchronisation = this.synchronize(participant).catch(() => null);
    await this.time.wait(this.random.between(0, 6 * this.time.longestWayIn));
    const removed = await this.changes.removeLatest(device, taken);
    if (removed) {
      await this.store(side, async () => removed);
    }
  }

  /** Two people change different fields of a visit, the second while the first one's change is on its way. */
  private async changeTogether(): Promise<void> {
    const [first, second] = this.participants;
    const visit = await this.findVisit();
    if (!visit) {
      return;
    }
    const isMeant = ({ api_id }: DocumentRecord) => api_id === visit['api_id'];
    await this.changeTitle(first, 'visit', isMeant);
    // What has waited for a network is dated long before it leaves.
    await this.leap(60);
    first.synchronisation = this.synchronize(first).catch(() => null);
    await this.time.wait(this.random.between(0, 0.75 * this.time.longestWayIn));
    await this.changeTitle(second, 'visit', isMeant, 'note');
    second.synchronisation = this.synchronize(second).catch(() => null);
  }

  /** Somebody fills an empty field. The first time, that gets lost. */
  private async fillInTunnel(participant: Participant): Promise<void> {
    const field = this.random.pick(['name', 'note'] as const);
    const visit = await this.findVisit((row) => !row[field]);
    if (!visit) {
      return;
    }
    const isMeant = ({ api_id }: DocumentRecord) => api_id === visit['api_id'];
    await this.changeTitle(participant, 'visit', isMeant, field);
    this.isInTunnel = true;
    await this.synchronize(participant);
    this.isInTunnel = false;
  }

  /** A visit that both devices have. */
  private async findVisit(
    isWanted: (row: DocumentRecord) => boolean = () => true,
  ): Promise<DocumentRecord | undefined> {
    for (const participant of this.participants) {
      await participant.synchronisation;
      await this.synchronize(participant);
    }
    const [visits, others] = await Promise.all(
      this.participants.map(({ device }) => this.changes.readVisits(device)),
    );
    return this.random.pick(
      visits.filter(
        (row) => isWanted(row) && others.some(({ api_id }) => api_id === row['api_id']),
      ),
    );
  }

  private changeTitle(
    { side, device }: Participant,
    table: TableName,
    isMeant: (row: DocumentRecord) => boolean,
    field?: 'name' | 'note',
  ): Promise<void> {
    return this.store(side, () => this.changes.changeTitle(device, table, isMeant, field));
  }

  /** Synchronises everything, or one document. Answers why it failed, or an empty text. */
  private async synchronize(
    { device, side, settings }: Participant,
    document?: DocumentRecord,
  ): Promise<string> {
    this.history.push(`${side.name} synchronises ${document?.['label'] ?? ''}`);
    const failure = await device.synchronize(
      document
        ? { ...settings, syncOneElement: true, oneElementPath: JSON.stringify(document) }
        : settings,
    );
    this.history.push(`${side.name} has synchronised ${failure}`);
    return failure;
  }

  private async synchronizeUntilKilled(participant: Participant): Promise<void> {
    await participant.synchronisation;
    this.synchronize(participant).catch(() => null);
    await this.time.wait(this.random.between(0, 7 * this.time.longestWayIn));
    this.history.push(`${participant.side.name} is killed`);
    await participant.device.kill();
    if (!this.manners.isOurs) {
      // Most back ends take a document for a new one that comes a second time while the first is still on its way.
      await this.time.wait(this.time.longestWayIn);
    }
    await this.start(participant);
  }

  /** Time leaps only where nobody reads a clock. Otherwise the next thing happens while others are at work. */
  private async passTime(): Promise<void> {
    if (this.random.chance(this.calm)) {
      await Promise.all(this.participants.map(({ synchronisation }) => synchronisation));
      await this.leap(this.random.between(40, 6000));
    } else {
      await this.time.wait(this.faults.between(0, 3 * this.time.longestWayIn));
    }
  }

  private async leap(seconds: number): Promise<void> {
    this.elapsed += seconds * 1000;
    for (const { device, clockLead } of this.participants) {
      await device.setClockLead(this.elapsed + clockLead);
    }
  }

  /** Remembers what the change made of the document. */
  private async store(side: Side, change: () => Promise<ChangedRow>): Promise<void> {
    const time = this.now() / 1000;
    const { before, after } = await change();
    // A device may know the key of a customer before the customer.
    const customers = [...(await side.read('customer')), ...this.office.tables.all('customer')];
    const user = sideOfUser(side, this.office);
    const content = await readContent(user, after, customers);
    const label = String(after['label']);
    this.versions.add(label, {
      author: side.name,
      time,
      before: before && (await readContent(user, before, customers)),
      after: content,
      // Until its key comes, a device can't know what the back end calls the pictures of a document.
      lacksPictures: after['api_id'] === -1 || (await hasAbsentPictures(after, side, this.office)),
    });
    if (content.isDeleted && 'xxx_id' in after) {
      this.versions.dispute(label);
    }
    this.history.push(`${side.name} stores ${label} ${JSON.stringify(content)}`);
  }

  /** Without faults, all synchronise until nobody has anything new. */
  private async settle(): Promise<void> {
    this.isFaulty = false;
    await Promise.all(this.participants.map(({ synchronisation }) => synchronisation));
    let documents = '';
    for (let round = 0; round < MOST_ROUNDS; round++) {
      const documentsBefore = documents;
      this.sentDocuments = 0;
      for (const participant of this.participants) {
        await this.leap(60);
        const failure = await this.synchronize(participant);
        if (failure) {
          throw new Error(`${participant.side.name} is stuck: ${failure}`);
        }
      }
      documents = JSON.stringify(await this.readDevices());
      if (this.sentDocuments === 0 && documents === documentsBefore) {
        return;
      }
    }
    throw new Error('something arrives only after the third time, or never');
  }

  private readDevices(): Promise<DocumentRecord[][]> {
    const reads = this.participants.flatMap(({ side }) => TABLES.map((table) => side.read(table)));
    return Promise.all(reads);
  }

  private async compare(): Promise<void> {
    const onBackEnd = await readContents(sideOfBackEnd(this.office));
    for (const { side } of this.participants) {
      const onDevice = await readContents(side);
      for (const label of new Set([...onBackEnd.keys(), ...onDevice.keys()])) {
        const [expected, content] = [onBackEnd.get(label), onDevice.get(label)];
        if (!isDeepStrictEqual(content, expected)) {
          const sides = `${JSON.stringify(content)} and ${JSON.stringify(expected)}`;
          throw new Error(`${label} differs between ${side.name} and the back end: ${sides}`);
        }
      }
    }
    this.versions.check(onBackEnd, this.plainBackEnd.tables);
  }
}
