import { IDBFactory } from 'fake-indexeddb';
import type { FastifyInstance } from 'fastify';
import { setTimeout as wait } from 'node:timers/promises';
import type { Browser } from '#lib/config-management/online/testing/browser-page';
import type {
  AskedQuestion,
  DesignerProgram,
  DesignerSettings,
  WaitingEdit,
} from '#lib/config-management/online/testing/designer-program';
import { Journal } from '../../../peers/journal.ts';
import type { Switch } from '../../../peers/journal.ts';
import { createPeers } from '../../../peers/server.ts';
import { Random } from '../random.ts';
import { EditHistory } from './edit-history.ts';
import type { RecordedEdit } from './edit-history.ts';
import { Edits } from './edits.ts';
import { findStrayFollower, findTied, findTwin, readFacts, readPlaces } from './facts.ts';
import { SimpleServer } from './simple-server.ts';
import {
  AUTHORIZATION,
  BRANCHES,
  createStudio,
  LIVE_CODE,
  PROJECT,
  readBranch,
  readFollowed,
} from './studio.ts';

const FAULTS: Omit<Switch, 'path'>[] = [
  { lostRequest: true },
  { lostReply: 'whole' },
  { lostReply: 'half' },
  { status: 500 },
  { lateStatus: 500 },
];

/** Until the designer makes sure that a push arrived, in milliseconds. */
const CHECK_DELAY = 60;
const HEARING = 8;
const LONGEST_WAIT = 10_000;
/** Until phones that follow have got an edit. */
const LONGEST_LIVE_SAVE = 5_000;
const MOST_ROUNDS = 8;

/** Why an edit may wait for good: it makes no sense beside what others did. */
const REASONS = [
  /column .* allready exist/,
  /n'existe pas sans le commit qui l'ajoute$/,
  /n'existe plus$/,
  /drop inside itself$/,
  /^La classe .* existe déjà$/,
];

interface Tab {
  name: string;
  /** Whose browser it is a tab of. */
  designer: string;
  program: DesignerProgram;
  settings: DesignerSettings;
  /** Ends when no push is under way. */
  push: Promise<unknown>;
}

/**
 * Lets two designers, one of them in two tabs, edit the branches of a project at random, while requests get
 * lost and answers come late. When that is over, each branch has to hold what they did there.
 */
export class DesignerRun {
  /** What happened, for those who look for the reason of a failure. */
  readonly history: string[] = [];
  private readonly random: Random;
  private readonly faults: Random;
  private readonly edits: Edits;
  private readonly done: EditHistory;
  private readonly tabs: Tab[];
  private server!: FastifyInstance;
  private isFaulty = false;
  private readonly isSimple: boolean;
  /** How likely a push takes an edit along. */
  private readonly care: number;
  private failure?: Error;

  constructor(seed: number, programs: readonly DesignerProgram[]) {
    this.random = new Random(seed);
    // Requests come in any order, and must not change what the designers do.
    this.faults = new Random(-seed);
    this.edits = new Edits(this.random);
    this.isSimple = this.random.chance(0.3);
    this.care = this.random.pick([0.4, 0.8, 0.8, 1]);
    this.done = new EditHistory({ takesEverything: this.isSimple });
    const browsers = ['Ada', 'Ben'].map((name): Browser => ({
      name,
      indexedDB: new IDBFactory(),
      settings: new Map(),
    }));
    this.tabs = programs.map((program, index) => {
      const browser = browsers[index % 2];
      const name = `${browser.name}, tab ${Math.floor(index / 2) + 1}`;
      const listen = (text: string) => this.hear(name, text);
      const settings: DesignerSettings = {
        browser,
        server: '',
        authorization: AUTHORIZATION,
        project: PROJECT,
        branch: BRANCHES[0],
        liveCode: index === 0 ? LIVE_CODE : undefined,
        checkDelay: CHECK_DELAY,
        beforeCheck: () => this.endPushes(),
        choose: (questions) => this.choose(name, browser.name, questions),
        listen,
      };
      return { name, designer: browser.name, program, settings, push: Promise.resolve() };
    });
  }

  /** Fails when an edit got lost or went elsewhere, or when somebody can't save any more. */
  async play(): Promise<void> {
    const Server = this.isSimple ? SimpleServer : Journal;
    this.history.push(`a ${Server.name}`);
    this.server = await createPeers({
      dataFile: ':memory:',
      projectsFolder: import.meta.dirname,
      journal: new Server((method, url) => this.chooseFault(method, url)),
    });
    try {
      await createStudio(this.server);
      const address = await this.server.listen({ host: 'localhost', port: 0 });
      for (const { program, settings } of this.tabs) {
        settings.server = address;
        await program.start(settings, true);
      }
      this.isFaulty = true;
      for (let steps = this.random.between(10, 40); steps > 0; steps--) {
        await this.step(this.random.pick(this.tabs));
        this.throwFailure();
      }
      await this.settle();
      await this.compare();
    } finally {
      await Promise.all(this.tabs.map(({ program }) => program.close()));
      this.server.server.closeAllConnections();
      await this.server.close();
    }
  }

  private chooseFault(method: string, url: string): Omit<Switch, 'path'> | undefined {
    if (!this.isFaulty) {
      return undefined;
    }
    const fault = this.faults.chance(0.1) ? this.faults.pick(FAULTS) : {};
    this.history.push(`${method} ${url} ${JSON.stringify(fault)}`);
    return { delay: this.faults.between(0, 15), ...fault };
  }

  private hear(name: string, text: string): void {
    this.history.push(`${name} is told: ${text}`);
    if (text.startsWith('Cannot save config')) {
      this.failure ??= new Error(`${name} can't save: ${text}`);
    }
    if (!this.isSimple && text.includes('ne sont plus sur la branche')) {
      this.failure ??= new Error(`${name} is told of lost edits where none can be lost`);
    }
  }

  private choose(
    name: string,
    designer: string,
    questions: AskedQuestion[],
  ): ('mine' | 'theirs')[] | undefined {
    this.history.push(`${name} is asked ${JSON.stringify(questions)}`);
    if (this.isFaulty && this.random.chance(0.2)) {
      return undefined;
    }
    return questions.map((question) => {
      const choice = this.random.pick(['mine', 'theirs'] as const);
      this.history.push(`${name} chooses ${choice}`);
      try {
        this.done.answer(designer, question, choice);
      } catch (failure) {
        this.failure ??= failure as Error;
      }
      return choice;
    });
  }

  private throwFailure(): void {
    if (this.failure) {
      throw this.failure;
    }
  }

  private async step(tab: Tab): Promise<void> {
    const { program, name, settings } = tab;
    const choice = this.random.next();
    if (choice < 0.1) {
      await wait(this.random.between(0, 60));
    } else if (program.isBusy) {
      return;
    } else if (choice < 0.25) {
      await tab.push;
      await this.push(tab);
    } else if (choice < 0.31) {
      await this.drop(tab, this.random.pick(await program.waiting()));
    } else if (choice < 0.35) {
      this.openBranch(tab, this.random.pick(BRANCHES));
    } else if (choice < 0.38) {
      this.history.push(`${name} is loaded again`);
      await program.close();
      tab.push = Promise.resolve();
      await program.start(settings, false);
    } else {
      await this.edit(tab);
    }
  }

  private openBranch({ program, name, settings }: Tab, branch: string): void {
    settings.branch = branch;
    this.history.push(`${name} opens ${branch}`);
    void program.openBranch(branch);
  }

  private async edit(tab: Tab): Promise<void> {
    const { program, name, designer, settings } = tab;
    const { branch } = settings;
    this.requireOwnScreen(tab);
    const { name: kind, token, edit } = this.edits.choose();
    const before = readFacts(program.configuration);
    const placesBefore = readPlaces(program.configuration);
    const tiedBefore = findTied(program.configuration);
    const savedBefore = program.saved.length;
    const isSaved = await edit(program);
    if (isSaved === undefined) {
      return;
    }
    const content = program.saved.at(-1) ?? '';
    const after = readFacts(program.configuration);
    // A copy begins to speak for itself when its original goes elsewhere, but stays where it is.
    const places = readPlaces(program.configuration);
    const fresh = [...after].filter((fact) => !before.has(fact) && !placesBefore.has(fact));
    const isOwn = (fact: string) => fact.includes(token) || fact.includes(' is in = ');
    const [added, copied] = [fresh.filter(isOwn), fresh.filter((fact) => !isOwn(fact))];
    const removed = [...before].filter((fact) => !after.has(fact) && !places.has(fact));
    const tied = [...findTied(program.configuration)]
      .filter(([place, origin]) => tiedBefore.get(place) !== origin)
      .map(([place]) => place);
    this.history.push(
      `${name} ${kind} (${token}): -${removed.join('; ')} +${added.join('; ')}, by ${content.slice(0, 150)}`,
    );
    if (!isSaved || program.saved.length === savedBefore) {
      throw new Error(`${name} can't save: ${kind}`);
    }
    this.done.add({ designer, tab: name, branch, content, token, added, removed, tied, copied });
    if (settings.liveCode && !this.isFaulty) {
      await this.requireFollowed(after);
    }
    // Nobody changes tabs faster than they hear of each other.
    await wait(HEARING);
  }

  /** Phones that follow live get what the designer sees, and nothing else. */
  private async requireFollowed(shown: ReadonlySet<string>): Promise<void> {
    const end = Date.now() + LONGEST_LIVE_SAVE;
    let fault: string | undefined;
    do {
      // Nothing is there until the first edit has arrived.
      const followed = await readFollowed(this.server).then(readFacts, () => new Set<string>());
      const [missing] = [...shown].filter((fact) => !followed.has(fact));
      const [strange] = [...followed].filter((fact) => !shown.has(fact));
      fault = missing ? `lack "${missing}"` : strange && `have "${strange}"`;
      if (fault && Date.now() > end) {
        throw new Error(`phones that follow live ${fault}`);
      }
    } while (fault);
  }

  /** What others drop at this moment is still to be seen for a moment, but no edit of another branch ever is. */
  private requireOwnScreen({ program, name, settings }: Tab): void {
    const stranger = this.done.findStranger(settings.branch, readFacts(program.configuration));
    if (stranger && !stranger.isDropped) {
      throw new Error(`${name} sees ${stranger.token} of ${stranger.branch} on ${settings.branch}`);
    }
  }

  /** Begins a push, which goes on while everybody works. */
  private async push(tab: Tab, isWhole = false): Promise<number> {
    const { program, name } = tab;
    const waiting = await program.waiting();
    const chosen = waiting.filter(() => isWhole || this.random.chance(this.care));
    if (chosen.length === 0 || program.isBusy) {
      return 0;
    }
    const edits = chosen.map((edit) => this.find(tab, edit));
    const list = edits.map(({ token }) => token).join(', ');
    this.history.push(`${name} pushes ${list}`);
    const others = waiting.filter((edit) => !chosen.includes(edit));
    const leftBehind = others.map((edit) => this.find(tab, edit));
    edits.forEach((edit) => {
      edit.isSent = true;
      edit.leftBehind = [...(edit.leftBehind ?? []), ...leftBehind];
    });
    const merge = chosen.length > 5 || this.random.chance(0.5);
    tab.push = program
      .push(
        chosen.map(({ id }) => id),
        merge,
      )
      .then(() => this.history.push(`${name} has pushed ${list}`));
    if (this.isFaulty && this.random.chance(0.2)) {
      // Nobody has to wait for the answer.
      await wait(this.random.between(0, 20));
      this.openBranch(tab, this.random.pick(BRANCHES));
    }
    return chosen.length;
  }

  private find({ designer, settings }: Tab, edit: WaitingEdit): RecordedEdit {
    return this.done.find(designer, settings.branch, edit);
  }

  private async drop(tab: Tab, dropped?: WaitingEdit): Promise<void> {
    const { program, name } = tab;
    if (dropped && !program.isBusy) {
      const edit = this.find(tab, dropped);
      this.history.push(`${name} drops ${edit.token}`);
      await program.drop(dropped.id);
      edit.isDropped = true;
      // A renamed class goes on holding a name that it had, which nobody reads.
      const leaveOut = (name: string, value: unknown) => (name === 'className' ? undefined : value);
      const isSeen = () => JSON.stringify(program.configuration, leaveOut).includes(edit.token);
      // Another act may load the branch again at this moment.
      if (this.done.isUndone(edit) && !program.isBusy && isSeen()) {
        throw new Error(`${name} still sees ${edit.token}, which was dropped`);
      }
      await wait(HEARING);
    }
  }

  /** A push takes a moment, and a check comes minutes later: none is under way then. */
  private async endPushes(): Promise<void> {
    const pushes = this.tabs.map(({ push }) => push);
    await Promise.all(pushes);
    if (this.tabs.some(({ push }) => !pushes.includes(push))) {
      await this.endPushes();
    }
  }

  private async rest(): Promise<void> {
    await this.endPushes();
    await wait(10);
    await this.waitFor(({ isBusy }) => !isBusy, "can't open a branch any more");
  }

  private async waitFor(
    isOver: (program: DesignerProgram) => boolean | Promise<boolean>,
    fault: string,
  ): Promise<void> {
    const end = Date.now() + LONGEST_WAIT;
    for (;;) {
      // Somebody may begin again while another one ends.
      const areOver = await Promise.all(this.tabs.map(({ program }) => isOver(program)));
      const late = this.tabs.find((_tab, index) => !areOver[index]);
      if (!late) {
        return;
      }
      if (Date.now() > end) {
        throw new Error(`${late.name} ${fault}`);
      }
      await wait(10);
    }
  }

  /** Without faults, everybody pushes all that he has, to each branch, until nothing is left. */
  private async settle(): Promise<void> {
    this.isFaulty = false;
    this.history.push('all faults end');
    await this.rest();
    for (const branch of BRANCHES) {
      for (const { program, settings } of this.tabs) {
        settings.branch = branch;
        void program.openBranch(branch);
      }
      for (const tab of this.tabs) {
        await this.rest();
        await this.edit(tab);
      }
      let round = 0;
      while (await this.pushAll()) {
        if (++round > MOST_ROUNDS) {
          throw new Error(`${branch} never has all`);
        }
      }
      await this.dropStuck();
    }
  }

  /** Answers whether anybody had something to push, or has it again. */
  private async pushAll(): Promise<boolean> {
    let isOver = true;
    for (const tab of this.tabs) {
      if (await canPush(tab)) {
        isOver = false;
        await this.push(tab, true);
        await tab.push;
      }
      this.throwFailure();
    }
    await this.rest();
    await this.waitFor((program) => program.isChecked(), 'never knows whether his push arrived');
    this.throwFailure();
    return !isOver || (await Promise.all(this.tabs.map(canPush))).includes(true);
  }

  /** What makes no sense any more can be dropped, and hinders nobody. */
  private async dropStuck(): Promise<void> {
    for (const tab of this.tabs) {
      for (const edit of await tab.program.waiting()) {
        const { failure = '' } = edit;
        if (!REASONS.some((reason) => reason.test(failure))) {
          throw new Error(`${tab.name} can't push ${this.find(tab, edit).token}: ${failure}`);
        }
        await this.drop(tab, edit);
      }
    }
  }

  private async compare(): Promise<void> {
    for (const branch of BRANCHES) {
      const configuration = await readBranch(this.server, branch);
      // A server that refuses nothing may get a page under its old and its new name at the same moment.
      const twin = this.isSimple ? undefined : findTwin(configuration);
      const fault =
        twin ??
        this.done.findFault(branch, configuration) ??
        findStrayFollower(configuration) ??
        this.done.findBarePiece(configuration);
      if (fault) {
        this.history.push(`${branch} holds:`, ...readFacts(configuration));
        throw new Error(fault);
      }
    }
  }
}

async function canPush({ program }: Tab): Promise<boolean> {
  return (await program.waiting()).some(({ failure }) => !failure);
}
