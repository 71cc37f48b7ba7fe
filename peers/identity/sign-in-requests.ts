import type { FastifyInstance } from 'fastify';
import { RequestFailure } from '../failure.ts';

/** The cloud identity service. Nothing signs in yet, and a client that tries is told so. */
export function registerSignInRequests(server: FastifyInstance): void {
  server.post('/identity', () => {
    throw new RequestFailure(
      501,
      'NotImplementedException',
      'this server signs nobody in yet: use a project without cloud identity',
    );
  });
}
