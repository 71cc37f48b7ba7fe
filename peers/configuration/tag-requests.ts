/*
 * Lists, saves and removes the tags of a project and the redirections that lead to them. The two
 * depend on each other: a redirection is only saved when its tag exists, and a tag is only removed
 * when no redirection of the project leads to it. Listing fills in a code version for tags that
 * have none, and saving undoes that, so that a round trip through the designer changes nothing.
 */
import type { FastifyInstance } from 'fastify';
import type { ProjectTag, Redirection } from '#lib/documents/server-messages';
import { conflict } from '../failure.ts';
import type { ConfigurationServices } from './services.ts';

type Route<Names extends string = 'code'> = { Params: Record<Names, string> };

const text = { type: 'string', minLength: 1 };
const version = { type: 'number' };
const tag = {
  type: 'object',
  required: ['id', 'technicalName', 'databaseInstanceName'],
  properties: {
    id: text,
    technicalName: text,
    databaseInstanceName: text,
    configCommitId: { type: 'string' },
  },
};
/**
 * Both ends of the range count: with a start of 3 and an end of 5, versions 3, 4 and 5 are
 * redirected.
 */
const redirection = {
  type: 'object',
  required: [
    'id',
    'startVersion',
    'endVersion',
    'simulatedProjectCode',
    'simulatedProjectTagName',
    'redirectToTagId',
  ],
  properties: {
    id: text,
    startVersion: version,
    endVersion: version,
    simulatedProjectCode: text,
    simulatedProjectTagName: text,
    redirectToTagId: text,
  },
};

/** Which version players get: by a tag of the project, or by a redirection to one. */
export function registerTagRequests(
  server: FastifyInstance,
  { projects, tags, redirections, codeVersions }: ConfigurationServices,
): void {
  server.get<Route>('/tag/:code/get-all', async ({ params }) => {
    // The first code version stands in for a missing one. The fallback below uses `||`, since a
    // tag without a code version holds an empty text, which `??` would keep.
    const [newest] = codeVersions.list();
    // Tags of a project's folder name none, and so run the newest.
    return tags
      .list(await projects.find(params.code))
      .map((tag) => ({ ...tag, codeVersionId: tag.codeVersionId || newest.id }));
  });
  server.delete<Route<'code' | 'id'>>('/tag/:code/delete/:id', async ({ params }) => {
    const project = await projects.find(params.code);
    // Redirections are stored under the project that they lead to, so this project's own list
    // holds every one that could name the tag.
    const leading = redirections
      .list(project)
      .find(({ redirectToTagId }) => redirectToTagId === params.id);
    if (leading) {
      throw conflict(`the redirection "${leading.simulatedProjectName}" leads to it`);
    }
    tags.remove(project, params.id);
    return {};
  });

  server.get<Route>('/redirection/:code/get-all', async ({ params }) =>
    redirections.list(await projects.find(params.code)),
  );
  server.delete<Route<'code' | 'id'>>('/redirection/:code/delete/:id', async ({ params }) => {
    redirections.remove(await projects.find(params.code), params.id);
    return {};
  });

  // Creating and updating share their handlers, because saving inserts an unknown id and
  // overwrites a known one.
  for (const [method, path] of [
    ['POST', 'create'],
    ['PUT', 'update'],
  ] as const) {
    server.route<Route & { Body: ProjectTag }>({
      method,
      url: `/tag/:code/${path}`,
      schema: { body: tag },
      handler: async ({ params, body }) => {
        const project = await projects.find(params.code);
        // The stored tag tells whether the designer chose a code version. If it holds none and the
        // list showed "v7" in its place, a body with "v7" is stored as none again, and the tag
        // goes on following the newest. A body with "v6" is a choice and is kept.
        const known = tags.list(project).find(({ id }) => id === body.id);
        // What was listed in place of none still means none.
        const isLeftAlone =
          !known?.codeVersionId && body.codeVersionId === codeVersions.list()[0].id;
        tags.save(project, known && isLeftAlone ? { ...body, codeVersionId: '' } : body);
        return {};
      },
    });
    server.route<Route & { Body: Redirection }>({
      method,
      url: `/redirection/:code/${path}`,
      schema: { body: redirection },
      handler: async ({ params, body }) => {
        const project = await projects.find(params.code);
        // Called only for its failure: an unknown tag ends the request before the redirection is
        // stored.
        tags.byId(project, body.redirectToTagId);
        redirections.save(project, body);
        return {};
      },
    });
  }
}
