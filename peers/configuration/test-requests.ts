/*
 * Starts simulated test builds and reports how far they are. A launch answers the address of an
 * emulator on this server together with the new build, and the caller then asks for that build
 * again and again until it is completed.
 */
import type { FastifyInstance } from 'fastify';
import type { TestRun } from '#lib/documents/server-messages';
import type { ConfigurationServices } from './services.ts';

type Route<Names extends string = 'code'> = { Params: Record<Names, string> };

/** A launch for this commit ends as a failed build does. */
const failingCommit = 'fail';

const launch = {
  type: 'object',
  required: ['tests'],
  properties: {
    tests: {
      type: 'object',
      required: ['scenarios'],
      properties: { scenarios: { type: 'array' } },
    },
  },
};

/** The automatic tests of a project's phone application. */
export function registerTestRequests(
  server: FastifyInstance,
  { projects, testRuns }: ConfigurationServices,
): void {
  server.post<Route & { Body: { coreCommitId?: string } }>(
    '/test/:code/launch',
    { schema: { body: launch } },
    async ({ params, body, serverAddress }): Promise<TestRun> => {
      // The lookup makes a launch fail for an unknown project before a build is started.
      const { code } = await projects.find(params.code);
      return {
        instance: { Tags: [{ Key: 'url', Value: `${serverAddress}/emulator` }] },
        build: testRuns.start(code, body.coreCommitId === failingCommit),
      };
    },
  );

  // Builds are kept under the bare id: the one shown as "tests-shop:1234" is found by "1234".
  server.get<Route<'code' | 'id'>>('/test/:code/get-build-data/:id', ({ params }) =>
    testRuns.find(params.code, params.id),
  );
}
