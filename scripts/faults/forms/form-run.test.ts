/*
 * Plays 200 seeded runs of a form, one after another on a single loaded program. The first run
 * that rejects ends the test, and the message names its seed.
 */
import type { FormProgram } from '#lib/elements/form/testing/form-program';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { SimulatedTime } from '../simulated-time.ts';
import { FormRun } from './form-run.ts';
import { loadForm } from './load-form.ts';

let program: FormProgram;

beforeAll(async () => {
  // The library reports each of the faults that it meets.
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  program = await loadForm();
}, 60_000);
afterAll(() => void vi.restoreAllMocks());

it('keeps each answer of a form that saves by itself once, whatever happens to it', async () => {
  for (let seed = 1; seed <= 200; seed++) {
    // A new run expects an empty form, so answers left by the seed before would fail its first
    // comparison.
    await program.erase();
    await expect(
      new FormRun(seed, program, new SimulatedTime(seed)).play(),
      `seed ${seed}`,
    ).resolves.toBeUndefined();
  }
}, 120_000);
