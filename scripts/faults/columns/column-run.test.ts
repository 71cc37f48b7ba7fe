/*
 * Plays seeded runs on two devices that all tests share, and expects each to end without a loss; a
 * last test spoils saving to prove that a loss is noticed.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { loadMemoryDevices } from '../memory-devices.ts';
import type { MemoryDevice } from '../memory-devices.ts';
import { SimulatedTime } from '../simulated-time.ts';
import { ColumnRun } from './column-run.ts';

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

it.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'loses nothing while columns come, go and get other names, with seed %i',
  async (seed) => {
    const run = new ColumnRun(seed, devices, new SimulatedTime(seed));
    await expect(run.play()).resolves.toBeUndefined();
  },
  60_000,
);

it('finds what a device forgets', async () => {
  // Bound before the spy takes its place, or the mock would call itself.
  const save = devices[0].save.bind(devices[0]);
  // Passes on the label alone, so the run remembers a text that the device never got. The spy
  // stays until afterAll, so this test has to come last.
  vi.spyOn(devices[0], 'save').mockImplementation((table, { label }, before) =>
    save(table, { label }, before),
  );
  const run = new ColumnRun(1, devices, new SimulatedTime(1));
  await expect(run.play()).rejects.toThrow('in place of "text');
}, 60_000);
