/*
 * Plays three seeded workshop days as tests, on one tablet and one workshop that are made once for
 * all of them. A day that throws fails its test.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { TabletProgram } from '#lib/synchronisation/testing/tablet-program';
import { loadTablet } from './load-tablet.ts';
import { WorkshopDay } from './workshop-day.ts';
import { Workshop } from './workshop.ts';

let tablet: TabletProgram;
let workshop: Workshop;

beforeAll(async () => {
  // The library reports each of the faults that it meets.
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  tablet = await loadTablet();
  workshop = await Workshop.create();
}, 60_000);
afterAll(async () => {
  await workshop.close();
  vi.restoreAllMocks();
});

// The seed is also the day number in the title. Each day may take two minutes.
it.each([1, 2, 3])(
  'everything leaves under the name of who wrote it, whoever takes the tablet on day %i',
  async (seed) => {
    await expect(new WorkshopDay(seed, tablet, workshop).play()).resolves.toBeUndefined();
  },
  120_000,
);
