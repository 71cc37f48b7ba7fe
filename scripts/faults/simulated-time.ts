import { setDeviceGlobals } from './device-globals.ts';
import { Random } from './random.ts';
import type { Time } from './time.ts';

/** On a good line everything happens within one second, on a bad one a run takes several. */
const LONGEST_WAYS = [30, 300, 1000];

interface Event {
  time: number;
  happen: () => void;
}

/**
 * Time that leaps from one event to the next, for all that runs in this process. A seed decides how long requests take,
 * and so which of two comes first: a run goes the same way each time, and nobody waits.
 */
export class SimulatedTime implements Time {
  readonly isOnRequests = true;
  readonly longestWay: number;
  readonly longestWayIn: number;
  private readonly random: Random;
  private readonly events = new Map<number, Event>();
  private now = Date.UTC(2026, 0, 5);
  private count = 0;
  private requests = 0;
  private isPassing = false;

  constructor(seed: number, longestWayIn = 0) {
    this.random = new Random(seed);
    this.longestWay = this.random.pick(LONGEST_WAYS);
    this.longestWayIn = longestWayIn || this.longestWay;
  }

  async during(work: () => Promise<void>): Promise<void> {
    const { now } = Date;
    Date.now = () => Math.floor(this.now);
    const forget = (id: number) => void this.events.delete(id);
    setDeviceGlobals({
      fetch: (...request: Parameters<typeof fetch>) => this.send(...request),
      setTimeout: (ring: () => void, milliseconds?: number) => this.plan(ring, milliseconds),
      clearTimeout: forget,
      setInterval: (ring: () => void, milliseconds?: number) => this.repeat(ring, milliseconds),
      clearInterval: forget,
    });
    try {
      await work();
    } finally {
      this.events.clear();
      // Two times that pass at once would wait for each other.
      while (this.isPassing) {
        await new Promise((resolve) => setTimeout(resolve));
      }
      Date.now = now;
      setDeviceGlobals(globalThis);
    }
  }

  wait(milliseconds: number): Promise<void> {
    return new Promise((resolve) => void this.plan(resolve, milliseconds));
  }

  private plan(happen: () => void, milliseconds = 0, id = ++this.count): number {
    this.events.set(id, { time: this.now + milliseconds, happen });
    void this.pass();
    return id;
  }

  private repeat(ring: () => void, milliseconds?: number): number {
    const ringAgain = () => {
      this.plan(ringAgain, milliseconds, id);
      ring();
    };
    const id = this.plan(ringAgain, milliseconds);
    return id;
  }

  private async pass(): Promise<void> {
    if (this.isPassing) {
      return;
    }
    this.isPassing = true;
    await this.finishWork();
    while (this.events.size > 0) {
      const [[id, { time, happen }]] = [...this.events].sort(
        ([, one], [, other]) => one.time - other.time,
      );
      this.events.delete(id);
      this.now = Math.max(this.now, time);
      happen();
      await this.finishWork();
    }
    this.isPassing = false;
  }

  /** Lets everybody go on until all of them wait for something. */
  private async finishWork(): Promise<void> {
    do {
      await new Promise((resolve) => setImmediate(resolve));
    } while (this.requests > 0 || isWorking());
  }

  /** What has left arrives, even if nobody waits for the answer any more. */
  private async send(...[address, options]: Parameters<typeof fetch>): Promise<Response> {
    const isSent = options?.method === 'POST';
    await this.wait(this.random.between(0, isSent ? this.longestWayIn : this.longestWay));
    this.requests++;
    try {
      const answer = await fetch(address, { ...options, signal: null });
      const body = await answer.arrayBuffer().catch(breakOff);
      return new Response(body, answer);
    } finally {
      this.requests--;
      await this.wait(this.random.between(0, this.longestWay));
    }
  }
}

/** Whether this process does something that ends by itself. */
function isWorking(): boolean {
  const works = process.getActiveResourcesInfo();
  return works.some((name) => /^(Immediate|MessagePort|FSReq|CloseReq)/.test(name));
}

/** The rest of an answer that never comes. */
function breakOff(error: unknown): ReadableStream {
  return new ReadableStream({ start: (controller) => controller.error(error) });
}
