import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { sendDamagedRequests } from './request-run.ts';

beforeAll(() => {
  // The servers tell in the terminal what devices report, and send codes for new passwords there.
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
});
afterAll(() => void vi.restoreAllMocks());

it.each([5, 9, 19, 25, 39])('answers damaged requests with a reason, seed %i', async (seed) => {
  expect(await sendDamagedRequests(seed)).toEqual([]);
});
