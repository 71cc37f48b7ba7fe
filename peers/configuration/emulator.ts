import type { FastifyInstance } from 'fastify';
import { notFound } from '../failure.ts';

/** The screen of the phone that tests run on: the phone build, as the tests' author would open it. */
export function registerEmulator(server: FastifyInstance, phonePort: number | undefined): void {
  server.get('/emulator/iframe/index.html', ({ protocol, hostname }, reply) => {
    if (phonePort === undefined) {
      throw notFound('this server runs without the applications');
    }
    return reply.redirect(`${protocol}://${hostname}:${phonePort}/`);
  });
}
