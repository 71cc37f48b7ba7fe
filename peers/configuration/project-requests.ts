/*
 * Lists and creates projects, and lists and removes builds of the player. The handlers only
 * reshape input and output; `projects` and `codeVersions` do the work.
 */
import type { FastifyInstance } from 'fastify';
import type { NewProject } from '#lib/documents/server-messages';
import type { ConfigurationServices } from './services.ts';

/**
 * Each text comes wrapped, as in `{ "S": "Garden" }`. `required` alone would accept an empty text,
 * which `minLength` refuses.
 */
const textAttribute = {
  type: 'object',
  required: ['S'],
  properties: { S: { type: 'string', minLength: 1 } },
};
const newProject = {
  type: 'object',
  required: ['Item'],
  properties: {
    Item: {
      type: 'object',
      required: ['code', 'name', 'description', 'codeVersion'],
      properties: {
        code: textAttribute,
        name: textAttribute,
        description: textAttribute,
        codeVersion: textAttribute,
      },
    },
  },
};

/** The projects, and the builds of the player that they may run. */
export function registerProjectRequests(
  server: FastifyInstance,
  { projects, codeVersions }: ConfigurationServices,
): void {
  server.get('/project/get-all', () => projects.list());

  server.post<{ Body: NewProject }>(
    '/v2/project/create',
    { schema: { body: newProject } },
    async ({ body }) => {
      // The schema has made sure of all four members, so their `S` can be read without a check.
      const { code, name, description, codeVersion } = body.Item;
      await projects.create({
        code: code.S,
        name: name.S,
        description: description.S,
        codeVersionId: codeVersion.S,
      });
      return {};
    },
  );

  server.get('/js-code-version/get-all', () => codeVersions.list());
  // Fastify prefers a fixed path to one with a parameter, so "all-test-versions" isn't taken for
  // an `:id`. A build with that id couldn't be removed singly.
  server.delete('/js-code-version/delete/all-test-versions', () => {
    codeVersions.removeTestVersions();
    return {};
  });
  server.delete<{ Params: { id: string } }>('/js-code-version/delete/:id', ({ params }) => {
    codeVersions.remove(params.id);
    return {};
  });
}
