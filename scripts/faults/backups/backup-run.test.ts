/*
 * Plays five seeded runs one after another on the same two memory devices, and names the seed of
 * one that fails.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { loadMemoryDevices } from '../memory-devices.ts';
import type { MemoryDevice } from '../memory-devices.ts';
import { SimulatedTime } from '../simulated-time.ts';
import { BackupRun } from './backup-run.ts';

let devices: MemoryDevice[];

beforeAll(async () => {
  // The library reports each of the faults that it meets.
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  devices = await loadMemoryDevices(2);
}, 60_000);
afterAll(() => void vi.restoreAllMocks());

it('mixes and loses nothing when the back end goes on with a backup', async () => {
  for (let seed = 1; seed <= 5; seed++) {
    // The devices outlive a run, so what the seed before left on them has to go first.
    await Promise.all(devices.map((device) => device.erase()));
    await expect(
      new BackupRun(seed, devices, new SimulatedTime(seed)).play(),
      `seed ${seed}`,
    ).resolves.toBeUndefined();
  }
}, 60_000);
