import { randomUUID } from 'node:crypto';
import type { TestBuild } from '#lib/documents/server-messages';
import { notFound } from '../failure.ts';

const phases = ['QUEUED', 'PROVISIONING', 'INSTALL', 'BUILD', 'POST_BUILD', 'COMPLETED'];

/** Plays the test runner: a build goes through its phases, and no test is run. */
export class TestRuns {
  private readonly runs = new Map<string, { startedAt: number; fails: boolean }>();
  private readonly phaseMilliseconds: number;

  /** The emulator shows 30 seconds after the start, so a build takes longer. */
  constructor(phaseMilliseconds = 12_000) {
    this.phaseMilliseconds = phaseMilliseconds;
  }

  start(code: string, fails: boolean): TestBuild {
    const id = randomUUID();
    this.runs.set(id, { startedAt: Date.now(), fails });
    return this.find(code, id);
  }

  find(code: string, id: string): TestBuild {
    const run = this.runs.get(id);
    if (!run) {
      throw notFound(`there is no build ${id}`);
    }
    const phase = Math.floor((Date.now() - run.startedAt) / this.phaseMilliseconds);
    const currentPhase = phases[Math.min(phase, phases.length - 1)];
    const end = run.fails ? 'FAILED' : 'SUCCEEDED';
    const buildStatus = currentPhase === 'COMPLETED' ? end : 'IN_PROGRESS';
    return { id: `tests-${code}:${id}`, buildStatus, currentPhase };
  }
}
