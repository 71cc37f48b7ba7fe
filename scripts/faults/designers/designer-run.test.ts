/*
 * Plays seeded runs of designers who edit at the same time, on programs that are loaded once and
 * started afresh by each run.
 */
import type { DesignerProgram } from '#lib/config-management/online/testing/designer-program';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { buildDesigner } from '../build-device.ts';
import { loadPrograms } from '../load-programs.ts';
import { DesignerRun } from './designer-run.ts';

let programs: DesignerProgram[];

beforeAll(async () => {
  // The library reports each of the faults that it meets.
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  // The run deals these out in turn: the first and third become two tabs of one designer, the
  // second the only tab of the other.
  const modules = await loadPrograms(await buildDesigner(), 3);
  programs = modules.map(({ FormDesigner }) => new FormDesigner());
}, 60_000);
afterAll(() => void vi.restoreAllMocks());

it.each([1, 2, 3, 4, 5, 6])(
  'keeps the edits of two designers, whatever goes wrong with seed %i',
  async (seed) => {
    await expect(new DesignerRun(seed, programs).play()).resolves.toBeUndefined();
  },
  60_000,
);
