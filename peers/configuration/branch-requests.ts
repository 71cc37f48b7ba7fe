/*
 * Serves the branches of a project, the pushes to them and the git tags. Fastify checks the bodies
 * and the tag query against the schemas before a handler runs. The handlers then look the project
 * up and leave the work to it or to the shared services. A push has one step more: when it changes
 * the settings, the back end is extended after the commit.
 */
import type { FastifyInstance } from 'fastify';
import type { Push, PushReply } from '#lib/documents/server-messages';
import type { BackEnd } from '../back-end/back-end.ts';
import { sentChanges } from './sent-configuration.ts';
import type { ConfigurationServices } from './services.ts';

type Route<Names extends string = 'code'> = { Params: Record<Names, string> };

const commit = {
  type: 'object',
  required: ['impactedConfig'],
  properties: {
    id: { type: 'string' },
    impactedConfig: sentChanges,
    message: { type: 'string' },
  },
};
const push = {
  type: 'object',
  required: ['commits'],
  properties: {
    commits: { type: 'array', items: commit },
    groupNote: { type: 'string' },
    baseCommitId: { type: 'string' },
  },
};
const gitTag = {
  type: 'object',
  required: ['branchName', 'tagName'],
  properties: {
    branchName: { type: 'string', minLength: 1 },
    tagName: { type: 'string', minLength: 1 },
  },
};

/** Branches, their commits, and git tags. Branch names hold slashes, so they end the paths. */
export function registerBranchRequests(
  server: FastifyInstance,
  { projects, pushes, gitTags }: ConfigurationServices,
  backEnd: BackEnd,
): void {
  server.get<Route>('/git/:code/get-all-branches', async ({ params }) => {
    const { branches } = await projects.find(params.code);
    return { branches };
  });

  // The wildcard takes the rest of the path, so `équipe/été` arrives as one name.
  server.get<Route<'code' | '*'>>('/git/:code/get-last-commits/*', async ({ params }) => {
    const project = await projects.find(params.code);
    return project.history(params['*']);
  });

  server.post<Route<'code' | '*'>>('/git/:code/create-branch/*', async ({ params }) => {
    const project = await projects.find(params.code);
    project.addBranch(params['*']);
    return {};
  });

  server.post<Route<'code' | '*'> & { Body: Push }>(
    '/config/:code/save-config/*',
    { schema: { body: push } },
    async ({ params, body }): Promise<PushReply> => {
      const { code, '*': branch } = params;
      const project = await projects.find(code);
      const commitId = pushes.push(project, branch, body);
      // One commit with settings is enough, wherever it stands in the push.
      const hasSettings = body.commits.some(({ impactedConfig }) => impactedConfig.globalConfig);
      // Comes after the push, so that the schema is read from the branch with the new settings.
      // Pushes without settings skip the back end.
      const backEndFollows = hasSettings && (await backEnd.extend(code, project.schema(branch)));
      // `backEndFollows` is left out rather than sent as false.
      return { body: { commitId, ...(backEndFollows && { backEndFollows }) } };
    },
  );

  server.post<Route & { Body: { branchName: string; tagName: string } }>(
    '/git/:code/add-tag',
    { schema: { body: gitTag } },
    async ({ params, body }) => {
      gitTags.add(await projects.find(params.code), body.tagName, body.branchName);
      return {};
    },
  );

  server.delete<Route & { Querystring: { option: string; tag: string } }>(
    '/v2/project/:code/config-git',
    { schema: { querystring: deletedGitTag } },
    async ({ params, query }) => {
      gitTags.remove(await projects.find(params.code), query.tag);
      return {};
    },
  );
}

/**
 * A query with another `option` is refused before the handler runs, which therefore reads just the
 * tag.
 */
const deletedGitTag = {
  type: 'object',
  required: ['option', 'tag'],
  properties: { option: { const: 'DELETETAG' }, tag: { type: 'string' } },
};
