/*
 * Plays one random day from a seed: people sign in and out, order, synchronise, change projects,
 * lose the network and restart, often before earlier presses have ended. `play` takes 12 to 30
 * such steps, waits for the open presses and checks the databases on the device. Then it lets
 * everybody send what waits, and compares what the servers received with `stored`.
 */
import type { StoredPiece } from '#lib/documents/config-document';
import type { OpenedProject, TabletProgram } from '#lib/synchronisation/testing/tablet-program';
import { Random } from '../random.ts';
import { Life } from './life.ts';
import { readActions, readSample } from './sample-actions.ts';
import { PASSWORD, PEOPLE, PROJECTS } from './workshop.ts';
import type { Workshop } from './workshop.ts';

/** In milliseconds. */
const LONGEST_ANSWER = 20;

/** An order as its text tells it. */
interface Order {
  /**
   * The project that was open when the order was written.
   */
  project: string;
  author: string;
  part: string;
}

/**
 * Several people order parts on one tablet with two applications. They don't wait for each other, nor for what they
 * have pressed, the network comes and goes, and applications end. Whatever somebody wrote has to stand in his own
 * database, and leave under his name.
 */
export class WorkshopDay {
  readonly history: string[] = [];
  private readonly random: Random;
  private readonly tablet: TabletProgram;
  private readonly workshop: Workshop;
  private address = '';
  private project = PROJECTS[0];
  private life = new Life();
  private isOnline = true;
  /** What was pressed and has not ended. */
  private presses = new Set<Promise<unknown>>();
  /**
   * Orders whose press has resolved, so each has to arrive exactly once. An order whose press
   * never resolves stays out, and may arrive or not.
   */
  private readonly stored: Order[] = [];
  /**
   * Makes each part unique within the day, such as `ida 7`, so that `checkSent` can count it.
   */
  private count = 0;

  constructor(seed: number, tablet: TabletProgram, workshop: Workshop) {
    this.random = new Random(seed);
    this.tablet = tablet;
    this.workshop = workshop;
  }

  /** Fails when an order is lost, came twice, or got into the hands of somebody else. */
  async play(): Promise<void> {
    // Each delay is drawn from the same sequence as the steps, so the moment of a request also
    // changes the choices that follow it.
    const servers = await this.workshop.open(() => ({
      delay: this.random.between(0, LONGEST_ANSWER),
    }));
    this.address = servers.address;
    try {
      this.tablet.erase(`${this.address}/identity`);
      await this.restart();
      for (let step = this.random.between(12, 30); step > 0; step--) {
        await this.step();
        await this.pause();
      }
      await this.endPresses();
      await this.checkDatabases();
      await this.sendAll();
      this.checkSent(await servers.readSent());
    } finally {
      // The life ends before the servers close, so that requests cut off by the closing no longer
      // answer the application.
      this.life.end();
      await servers.close();
    }
  }

  private async step(): Promise<void> {
    // The bounds add up: 30 % sign in, 10 % sign out, 30 % order, 10 % synchronise, 10 % switch
    // the network, 6 % open a project and 4 % restart. A draw of 0.65 is an order.
    const choice = this.random.next();
    if (choice < 0.3) {
      await this.signIn(this.random.pick(PEOPLE));
    } else if (choice < 0.4) {
      await this.press('signs out', await readActions('pages/orders.json', 'ActionList-sign-out'));
    } else if (choice < 0.7) {
      await this.order();
    } else if (choice < 0.8) {
      await this.exchange();
    } else if (choice < 0.9) {
      this.setOnline(!this.isOnline);
    } else if (choice < 0.96) {
      await this.open(this.random.pick(PROJECTS));
    } else {
      await this.restart();
    }
  }

  private async signIn(name: string): Promise<void> {
    // Of two who sign in at a time, the one is the user whom the answers let in last.
    const isAlone = this.presses.size === 0;
    // The login may be the name or the address, but the user read afterwards has to be the bare
    // name.
    const login = this.random.chance(0.3) ? `${name}@works.example` : name;
    this.tablet.storeValue('login', login);
    this.tablet.storeSecret('password', PASSWORD);
    await this.press(
      `${login} signs in`,
      await readActions('pages/sign-in.json', 'ActionList-sign-in'),
    );
    // `press` may return before the signing in has ended, so the user is compared only if no press
    // was open before and none is now. No user at all is accepted.
    const user = this.tablet.readValue('user');
    if (isAlone && this.presses.size === 0 && user && user !== name) {
      throw new Error(`${name} is taken for ${String(user)}`);
    }
  }

  /** Stores an order, and with some patience another one behind a synchronisation. */
  private async order(): Promise<void> {
    const exchange = await readActions('pages/orders.json', 'ActionList-exchange');
    if (!(await this.tablet.isSignedIn())) {
      return;
    }
    // Read before the press, so the order keeps the name of who pressed, even if somebody else
    // signs in during the waits.
    const author = String(this.tablet.readValue('user'));
    const wait = execute(`rxjs.timer(${this.random.between(0, 4 * LONGEST_ANSWER)})`);
    const [first, second] = [this.write(author), this.write(author)];
    const actions = this.random.chance(0.5)
      ? [first.action]
      : [wait, first.action, ...exchange, wait, second.action];
    // `queueOrder` follows the place in the joined list: with two exchange actions, the second
    // order gets 5. `wait` stands in the list twice, and the copies let each have its own number.
    // The orders are noted only when the whole press has resolved.
    await this.press(
      `${author} orders ${first.order.part}`,
      actions.map(({ class: kind, object }, queueOrder) => ({
        class: kind,
        object: { ...object, queueOrder },
      })),
      () =>
        this.stored.push(first.order, ...(actions.includes(second.action) ? [second.order] : [])),
    );
  }

  /**
   * The part starts with the author, whom the checks split off at the first space, so a name
   * mustn't contain one. `checkDatabases` takes an `api_id` of -1 as the sign of a row that still
   * waits.
   */
  private write(author: string): { order: Order; action: StoredPiece } {
    const part = `${author} ${++this.count}`;
    const values = JSON.stringify({ api_id: -1, part, orderer: author });
    return {
      order: { project: this.project, author, part },
      action: execute(`updateStoreService.createDocument('part_order', ${values})`),
    };
  }

  private async exchange(): Promise<void> {
    const actions = await readActions('pages/orders.json', 'ActionList-exchange');
    if (await this.tablet.isSignedIn()) {
      await this.press(`${this.tablet.readValue('user')} opens the orders`, actions);
    }
  }

  /** Some people wait until something has ended. */
  private async press(what: string, actions: StoredPiece[], noteEnd = () => {}): Promise<void> {
    this.history.push(`${this.project}: ${what}`);
    // An error ends in the history, so this promise doesn't reject and `endPresses` doesn't fail
    // because of it.
    const press = this.tablet.run(actions).then(
      (failures) => {
        this.history.push(`${what}: has ended ${failures.join()}`);
        noteEnd();
      },
      (error) => this.history.push(`${what}: ${error}`),
    );
    this.presses.add(press);
    void press.then(() => this.presses.delete(press));
    // Half of the presses are waited for, but no longer than two seconds.
    if (this.random.chance(0.5)) {
      await Promise.race([press, pauseFor(2000)]);
    }
  }

  private async open(code: string): Promise<void> {
    this.history.push(`opens ${code}`);
    this.project = code;
    const project: OpenedProject = {
      code,
      apiBaseUrl: `${this.address}/back-end/${code}/`,
      globalConfig: await readSample('global-config.json'),
    };
    this.tablet.open(project);
    await this.tablet.run(await readActions('global-config.json', 'ActionList-global'));
  }

  /**
   * Also makes the first start of the day, when the life that it ends has never begun.
   */
  private async restart(): Promise<void> {
    this.history.push('restarts');
    this.life.end();
    // Presses of the ended life may never settle, and `endPresses` would wait for them for ever.
    this.presses = new Set();
    // What was being written on the device is there.
    await pauseFor(20);
    this.life = new Life();
    this.life.begin();
    // A new life begins online, so the state of the network has to be handed on before the tablet
    // starts.
    this.setOnline(this.isOnline);
    await this.tablet.start();
    await this.open(this.project);
  }

  private setOnline(isOnline: boolean): void {
    this.history.push(isOnline ? 'online' : 'offline');
    this.isOnline = isOnline;
    this.life.setOnline(isOnline);
    this.tablet.setOnline(isOnline);
  }

  private pause(): Promise<void> {
    return pauseFor(this.random.chance(0.5) ? 0 : this.random.between(0, 3 * LONGEST_ANSWER));
  }

  private async endPresses(): Promise<void> {
    await Promise.all(this.presses);
  }

  /**
   * An order waits in the database of its author, so each person signs in to each project: three
   * people and two projects make six rounds. The presses have to end in between, or the next
   * person could sign in during an exchange.
   */
  private async sendAll(): Promise<void> {
    this.setOnline(true);
    for (const project of PROJECTS) {
      await this.open(project);
      for (const name of PEOPLE) {
        await this.signIn(name);
        await this.endPresses();
        await this.exchange();
        await this.endPresses();
      }
    }
  }

  /** What waits in a database was written by its user. */
  private async checkDatabases(): Promise<void> {
    for (const { user, rows } of await this.tablet.readDatabases('part_order')) {
      for (const { part, api_id } of rows) {
        const author = String(part).split(' ')[0];
        // A user that ends with `: ida` may hold `ida 7` but not `jörg 8`. Rows with another
        // `api_id` don't wait, and are passed over.
        if (api_id === -1 && !user.endsWith(`: ${author}`)) {
          throw new Error(`"${part}" stands in the database of ${user}`);
        }
      }
    }
  }

  private checkSent(sent: { sender: string; project: string; part: string }[]): void {
    for (const { sender, part } of sent) {
      if (part.split(' ')[0] !== sender) {
        throw new Error(`"${part}" left under the name of ${sender}`);
      }
    }
    // No match means that the order was lost or went to another project, two that it was sent
    // twice.
    for (const { project, part } of this.stored) {
      const times = sent.filter((each) => each.part === part && each.project === project).length;
      if (times !== 1) {
        throw new Error(`"${part}" left ${times} times for ${project}`);
      }
    }
  }
}

/**
 * Shared by all days in this process, so that no two calls of `execute` give the same id.
 */
let executions = 0;

function execute(expression: string): StoredPiece {
  return { class: 'ExecuteExpression', object: { id: `execution ${executions++}`, expression } };
}

function pauseFor(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
