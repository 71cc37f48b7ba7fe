import type { FastifyInstance } from 'fastify';
import { notFound } from '../failure.ts';
import type { TestRuns } from './test-runs.ts';

/** What the designer's browser shows while tests run, without a sign-in. */
export function registerEmulator(
  server: FastifyInstance,
  testRuns: TestRuns,
  phonePort: number | undefined,
): void {
  // The screen of the phone that tests run on: the phone build, as the tests' author would open it.
  server.get('/emulator/iframe/index.html', ({ protocol, hostname }, reply) => {
    if (phonePort === undefined) {
      throw notFound('this server runs without the applications');
    }
    return reply.redirect(`${protocol}://${hostname}:${phonePort}/`);
  });

  // In place of the page on which a build service shows what a build writes.
  server.get<{ Params: { code: string; id: string } }>(
    '/test/:code/build-log/:id',
    ({ params }, reply) => {
      const { id, buildStatus, currentPhase } = testRuns.find(params.code, params.id);
      return reply
        .type('text/plain; charset=utf-8')
        .send(`${id}\n${currentPhase}: ${buildStatus}\n\nThis server plays no test.\n`);
    },
  );
}
