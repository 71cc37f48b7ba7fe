/*
 * Maps requests about one project's saved versions to calls on SavedVersions, Tags and the back
 * end. Each handler first awaits `projects.find`, so an unknown code fails before any version is
 * touched. Saving by hand answers a version whose id the later requests take as `configId`, to
 * remove it, go back to it or deliver it by a tag. Going back also extends the back end, because
 * the restored configuration may describe another database than the one before.
 */
import type { FastifyInstance } from 'fastify';
import type { ConfigVersionToSave, SavedVersionType } from '#lib/documents/server-messages';
import type { BackEnd } from '../back-end/back-end.ts';
import type { ConfigurationServices } from './services.ts';

type Route = { Params: { code: string } };

/** A new project's first configuration, or one that a designer saves by hand. */
type ConfigurationToSave = { configRaw: object } | ConfigVersionToSave;

/**
 * Either `configRaw` is there, or both `config` and `versionName` are. A body with all three
 * passes too, and the handler then takes it as a first configuration and ignores the name.
 */
const configurationToSave = {
  type: 'object',
  properties: {
    configRaw: { type: 'object' },
    config: { type: 'object' },
    versionName: { type: 'string', minLength: 1 },
    versionDescription: { type: 'string' },
    branchName: { type: 'string', minLength: 1 },
  },
  anyOf: [{ required: ['configRaw'] }, { required: ['config', 'versionName'] }],
};
/**
 * Any text passes as the type. One that no stored version has gives an empty list, not a failure.
 */
const listedVersions = {
  type: 'object',
  required: ['type'],
  properties: { type: { type: 'string' } },
};
const chosenVersion = {
  type: 'object',
  required: ['configId'],
  properties: { configId: { type: 'string' } },
};
const taggedVersion = {
  type: 'object',
  required: ['configId', 'tagId'],
  properties: { configId: { type: 'string' }, tagId: { type: 'string' } },
};

/** Whole versions of a configuration, which an older interface keeps. */
export function registerSavedVersionRequests(
  server: FastifyInstance,
  { projects, savedVersions, tags }: ConfigurationServices,
  backEnd: BackEnd,
): void {
  const url = '/v2/project/:code';

  server.get<Route & { Querystring: { type: SavedVersionType } }>(
    `${url}/config/list`,
    { schema: { querystring: listedVersions } },
    async ({ params, query }) => savedVersions.list(await projects.find(params.code), query.type),
  );

  server.put<Route & { Body: ConfigurationToSave }>(
    `${url}/config`,
    { schema: { body: configurationToSave } },
    async ({ params, body }) => {
      const project = await projects.find(params.code);
      if ('configRaw' in body) {
        project.begin(JSON.stringify(body.configRaw));
        return {};
      }
      // A missing `branchName` has to stay undefined: only then does `save` look for the branch by
      // the git tag that bears the version's name. A missing description becomes an empty text.
      const { config, versionName, versionDescription = '', branchName } = body;
      const version = {
        name: versionName,
        description: versionDescription,
        document: JSON.stringify(config),
        branch: branchName,
      };
      return { config: savedVersions.save(project, version) };
    },
  );

  server.delete<Route & { Body: { configId: string } }>(
    `${url}/config`,
    { schema: { body: chosenVersion } },
    async ({ params, body }) => {
      savedVersions.remove(await projects.find(params.code), body.configId);
      return {};
    },
  );

  // The designer's list begins with "none", which is an empty id.
  server.put<Route & { Body: { configId: string } }>(
    `${url}/changepointer`,
    { schema: { body: chosenVersion } },
    async ({ params, body }) => {
      const project = await projects.find(params.code);
      // The schema lets an empty id through, as it only asks for a string. Nothing is restored
      // then, and the answer names no branch.
      if (!body.configId) {
        return {};
      }
      // The schema is read after the restore, so that it is the one of the configuration just
      // brought back. The answer waits until the back end has been extended by it.
      const branch = savedVersions.restore(project, body.configId);
      await backEnd.extend(params.code, project.schema(branch));
      return { branch };
    },
  );

  server.put<Route & { Body: { configId: string; tagId: string } }>(
    `${url}/tag/set-config`,
    { schema: { body: taggedVersion } },
    async ({ params, body }) => {
      const project = await projects.find(params.code);
      // The version is looked up before `deliver` runs, and `deliver` fails for an unknown tag or
      // commit. Noting the tag on the version comes last, so a refused delivery leaves the saved
      // versions as they were.
      tags.deliver(project, body.tagId, savedVersions.find(project, body.configId).commitId);
      savedVersions.setTag(project, body.configId, body.tagId);
      return {};
    },
  );
}
