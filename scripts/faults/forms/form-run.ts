import { isDeepStrictEqual } from 'node:util';
import type { FormAnswers, FormProgram } from '#lib/elements/form/testing/form-program';
import { beginLife } from '../device-globals.ts';
import { Random } from '../random.ts';
import { SCHEMA } from '../sample-tables.ts';
import type { Time } from '../time.ts';

/** How long after they were entered answers may still be lost with the application, in milliseconds. */
const LONGEST_LOSS = 11_000;
/** After this long without a change, everything is saved. */
const REST = 4000;
/** Between two acts, in milliseconds: without a pause, or also when the form begins to save by itself. */
const PACES = [
  [0, 30, 300, 500, 1500],
  [0, 300, 1500, 2001, 2004, 2008, 4000],
];
/** How long the exchange after a save takes, in milliseconds. In some runs it never ends. */
const EXCHANGES = [0, 300, 5000, 25_000, undefined];

/**
 * Lets somebody answer a form that saves by itself, take pictures, press "Finish" and go on, while the application
 * may be killed at any time.
 */
export class FormRun {
  /** What happened, for those who look for the reason of a failure. */
  readonly history: string[] = [];
  private readonly random: Random;
  private readonly program: FormProgram;
  private readonly time: Time;
  private readonly exchange: number | undefined;
  private readonly pace: number[];
  private answers: FormAnswers = { name: '', note: '', photos: [] };
  /** What was in the form since when. */
  private states = [{ time: -Infinity, answers: this.answers }];
  private count = 0;
  private endLife = (): void => undefined;

  constructor(seed: number, program: FormProgram, time: Time) {
    this.random = new Random(seed);
    this.program = program;
    this.time = time;
    this.exchange = this.random.pick(EXCHANGES);
    this.pace = this.random.pick(PACES);
  }

  /** Fails when an answer got lost, or came twice. */
  play(): Promise<void> {
    return this.time.during(() => this.playToEnd());
  }

  private async playToEnd(): Promise<void> {
    try {
      await this.start();
      for (let steps = this.random.between(5, 60); steps > 0; steps--) {
        await this.step();
        await this.time.wait(this.random.pick(this.pace));
      }
      await this.time.wait(REST);
      await this.compare('the end', REST);
    } finally {
      this.kill();
    }
  }

  private async step(): Promise<void> {
    const chance = this.random.next();
    if (chance < 0.6) {
      this.type();
    } else if (chance < 0.75) {
      this.changePictures();
    } else if (chance < 0.9) {
      this.note('presses');
      this.program.press();
    } else if (chance < 0.95) {
      this.note('leaves');
      this.program.leave();
      await this.time.wait(this.random.pick([100, 1000]));
      await this.compare('a return', 100);
      await this.program.open();
    } else {
      this.note('dies');
      this.kill();
      await this.start();
    }
  }

  private kill(): void {
    this.program.kill();
    this.endLife();
  }

  private async start(): Promise<void> {
    this.endLife = beginLife();
    await this.program.start({
      migrations: Object.values(SCHEMA.migrations),
      apiBaseUrl: '',
      exchange: this.exchange,
    });
    await this.compare('a start', LONGEST_LOSS);
    await this.program.open();
  }

  private type(): void {
    const key = this.random.pick(['name', 'note'] as const);
    this.enter({ [key]: `${this.answers[key]}${this.count++ % 10}` });
  }

  private changePictures(): void {
    const { photos } = this.answers;
    this.enter({
      photos:
        photos.length > 0 && this.random.chance(0.3)
          ? photos.slice(1)
          : [...photos, `p${this.count++}`],
    });
  }

  private enter(change: Partial<FormAnswers>): void {
    this.answers = { ...this.answers, ...change };
    this.states.push({ time: Date.now(), answers: this.answers });
    this.note(`enters ${JSON.stringify(this.answers)}`);
    this.program.enter(this.answers);
  }

  /** The document holds what was in the form at one moment, no longer ago than that. Its user goes on from there. */
  private async compare(moment: string, longestLoss: number): Promise<void> {
    const documents = await this.program.readAnswers();
    this.note(`at ${moment}: ${JSON.stringify(documents)}`);
    const [stored = { name: '', note: '', photos: [] }] = documents;
    const begin = this.states.findLastIndex(({ time }) => time <= Date.now() - longestLoss);
    const possible = this.states.slice(Math.max(begin, 0));
    if (
      documents.length > 1 ||
      !possible.some(({ answers }) => isDeepStrictEqual(answers, stored))
    ) {
      throw new Error(
        `At ${moment} there is ${JSON.stringify(documents)} in place of ${JSON.stringify(this.answers)}`,
      );
    }
    this.answers = stored;
    this.states = [{ time: -Infinity, answers: stored }];
  }

  private note(event: string): void {
    this.history.push(`${new Date(Date.now()).toISOString().slice(14, 23)} ${event}`);
  }
}
