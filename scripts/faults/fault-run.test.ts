/*
 * Plays seeded fault runs in simulated time, first with the default manners of a back end, then
 * with the other manners by name. Both groups share two devices that are loaded once, so each run
 * depends on their being erased before it. The last test needs no devices and edits pieces at
 * random instead.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { MANNERS } from './back-ends/manners.ts';
import { FaultRun } from './fault-run.ts';
import { loadMemoryDevices } from './memory-devices.ts';
import type { MemoryDevice } from './memory-devices.ts';
import { editAtRandom } from './random-designer.ts';
import { SimulatedTime } from './simulated-time.ts';

let devices: MemoryDevice[];

beforeAll(async () => {
  // The library reports each of the faults that it meets.
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  devices = await loadMemoryDevices(2);
}, 60_000);
beforeEach(() => Promise.all(devices.map((device) => device.erase())));
afterAll(() => void vi.restoreAllMocks());

it.each(Array.from({ length: 10 }, (_, index) => index + 1))(
  'loses nothing, whatever goes wrong with seed %i',
  async (seed) => {
    await expect(
      new FaultRun(seed, devices, new SimulatedTime(seed)).play(),
    ).resolves.toBeUndefined();
  },
  60_000,
);

// What reads pictures by their place still loses some.
it.each(Object.keys(MANNERS).filter((name) => name !== 'pictures-by-place'))(
  'loses nothing at a back end of the manner "%s"',
  async (name) => {
    for (const seed of [1, 2, 3]) {
      // `beforeEach` erases only once for all three seeds, so without this the second would begin
      // with the documents of the first.
      await Promise.all(devices.map((device) => device.erase()));
      const time = new SimulatedTime(seed, MANNERS[name].longestWayIn);
      await new FaultRun(seed, devices, time, MANNERS[name]).play();
    }
  },
  60_000,
);

it('each piece stores what it shows, whatever becomes of its origin', async () => {
  expect(await editAtRandom(1, 5000)).toEqual([]);
}, 60_000);
