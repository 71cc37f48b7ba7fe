/*
 * Connects the live slots with HTTP: designers post changes under a project and a live code, and
 * phones fetch them by the same two. Bodies are checked against a schema and kept as JSON text,
 * which the reading routes put into their answers without parsing it. Saving and reading are
 * registered by separate functions, so each can get a scope with its own sign-in rules.
 */
import type { FastifyInstance } from 'fastify';
import type { LiveChange } from '#lib/documents/server-messages';
import { sentChanges, sentConfiguration } from './sent-configuration.ts';
import type { ConfigurationServices } from './services.ts';

type Slot = { Params: Record<'code' | 'live', string> };

/** The designer's live saves: a change, and the whole configuration. */
export function registerLiveSaves(
  server: FastifyInstance,
  { projects, liveSlots }: ConfigurationServices,
): void {
  const accept = (url: string, type: LiveChange['type'], body: object): void => {
    server.post<Slot>(url, { schema: { body } }, async ({ params, body }) => {
      const project = await projects.find(params.code);
      // The text kept is the whole body, so a part still has its `impactedConfig` member, which
      // the slots read when they join the changes.
      liveSlots.save(project, params.live, { type, content: JSON.stringify(body) });
      return {};
    });
  };
  accept('/config/:code/save-config-live/:live', 'part', {
    type: 'object',
    required: ['impactedConfig'],
    properties: { impactedConfig: sentChanges },
  });
  accept('/config/:code/save-config-live/:live/full', 'full', sentConfiguration);
}

/** What the phones that follow ask for: the change that they heard of, or the whole configuration. */
export function registerLiveReads(
  server: FastifyInstance,
  { projects, liveSlots }: ConfigurationServices,
): void {
  // The schema turns the query's text into a number. The slots compare ids with `===`, so "17" as
  // text would match no change.
  server.get<Slot & { Querystring: { lastLiveId?: number } }>(
    '/config/:code/get-config-live/:live',
    { schema: { querystring: { type: 'object', properties: { lastLiveId: { type: 'number' } } } } },
    async ({ params, query }, reply) => {
      const project = await projects.find(params.code);
      // Without `lastLiveId` this is the newest change; with one it is exactly that change, or a
      // failure if it is gone.
      const { type, content } = liveSlots.change(project, params.live, query.lastLiveId);
      const member = type === 'full' ? 'configRaw' : 'commit';
      // The content is JSON already; stringifying it again would send it as a quoted text.
      return reply.type('application/json').send(`{"type":"${type}","${member}":${content}}`);
    },
  );
  server.get<Slot>('/config/:code/get-config-live/:live/full', async ({ params }, reply) => {
    const project = await projects.find(params.code);
    // This joins the last full save with the parts after it. Without a full save it starts from
    // the project's newest document.
    const configuration = liveSlots.configuration(project, params.live);
    return reply
      .type('application/json')
      .send(`{"projectCode":${JSON.stringify(project.code)},"configRaw":${configuration}}`);
  });
}
