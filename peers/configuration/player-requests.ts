/*
 * Lets players fetch configurations, player code and media files, and hand over their logs.
 * Information about a version is looked up by tag, branch or live code, and passes through
 * `nameServer`, which fills in the address that the player used. By tag and by branch it goes
 * through `inform` first, which can add the faults found in the project's files. Documents, code,
 * archives and single files are sent with a content type of their own.
 */
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { notFound } from '../failure.ts';
import type { ProjectReview } from './project-review.ts';
import type { ConfigurationServices } from './services.ts';
import type { ConfigurationInformation } from './versions.ts';

type Route<Names extends string> = { Params: Record<Names, string> };
type AskingVersion = { Querystring: { appVersion: number } };

/**
 * With Fastify's usual validation, the text "3" of the query arrives as the number 3, and a
 * missing `appVersion` as 1, so the handlers needn't check for either.
 */
const askingVersion = {
  type: 'object',
  properties: { appVersion: { type: 'number', default: 1 } },
};

const archiveRequest = {
  type: 'object',
  required: ['names'],
  properties: { names: { type: 'string' } },
};
const sentLog = {
  type: 'object',
  required: ['logs'],
  properties: { logs: { type: 'array', items: { type: 'object' } } },
};

/** What players ask of the configuration server. They need not sign in. */
export function registerPlayerRequests(
  server: FastifyInstance,
  { deviceLog, versions, codeVersions, assets, projects }: ConfigurationServices,
  review?: ProjectReview | false,
): void {
  /** Who gets what the project's files hold hears of the faults in them. */
  const inform = async (information: ConfigurationInformation, request: FastifyRequest) => {
    const { projectCode, configCommitId } = information;
    // `newest()` without an argument is the newest commit of "master", the branch that follows the
    // files of a project with a folder. Whoever gets another commit, such as one pushed to a
    // branch, hears of no faults, because the files don't describe what they received.
    const isOfFiles =
      review &&
      (await projects.has(projectCode)) &&
      (await projects.find(projectCode)).newest() === configCommitId;
    const faults = isOfFiles ? await review.findFaults(projectCode) : [];
    // Spreading `false` adds nothing, so without faults the member is absent rather than an empty
    // list.
    return { ...nameServer(information, request), ...(faults.length > 0 && { faults }) };
  };

  server.get<Route<'code' | 'tag'> & AskingVersion>(
    '/config/:code/get-config-info-prod/:tag',
    { schema: { querystring: askingVersion } },
    async (request) => {
      const { code, tag } = request.params;
      const information = await versions.byTag(code, tag, request.query.appVersion);
      return inform(information, request);
    },
  );
  // Branch names hold slashes.
  server.get<Route<'code' | '*'>>('/config/:code/get-config-info-config/*', async (request) =>
    inform(await versions.byBranch(request.params.code, request.params['*']), request),
  );
  // This leaves out `inform`, so an answer by live code carries no faults.
  server.get<Route<'code' | 'live'>>('/config/:code/get-config-info-live/:live', async (request) =>
    nameServer(await versions.byLiveCode(request.params.code, request.params.live), request),
  );
  server.get<Route<'code' | 'commit'>>(
    '/config/:code/get-config-by-commit/:commit',
    async ({ params }, reply) =>
      reply.type('application/json').send(await versions.version(params.code, params.commit)),
  );
  server.get<Route<'code' | 'tag'> & AskingVersion>(
    '/config/:code/get-js-code-version/:tag',
    { schema: { querystring: askingVersion } },
    async ({ params, query }) => {
      // The tag is resolved by the same call as in `get-config-info-prod`, with the same default
      // version, so that code and configuration are chosen by one rule.
      const { code, tag } = params;
      return (await versions.byTag(code, tag, query.appVersion)).projectCodeVersion;
    },
  );
  server.get<Route<'id'>>('/js-code-version/package/:id', ({ params }, reply) =>
    reply.type('text/javascript').send(codeVersions.read(params.id)),
  );

  // The names are Base64, whose alphabet holds a slash.
  server.get<Route<'code' | '*'>>('/asset/:code/get-zip-url/*', (request) => {
    // Nothing is packed yet: the answer is only the address of the archive request below. The
    // names must be encoded, since a bare plus in a query is read as a space; "a+b/" becomes
    // "a%2Bb%2F".
    const { code, '*': names } = request.params;
    const path = `/asset/${encodeURIComponent(code)}/archive?names=${encodeURIComponent(names)}`;
    return { dlUrl: request.serverAddress + path };
  });
  server.get<Route<'code'> & { Querystring: { names: string } }>(
    '/asset/:code/archive',
    { schema: { querystring: archiveRequest } },
    async ({ params, query }, reply) => {
      const names = Buffer.from(query.names, 'base64').toString('utf8');
      // The files are sought under the codes that `versions.owners` gives for this project, which
      // can be several.
      const owners = await versions.owners(params.code);
      const codes = owners.map(({ code }) => code);
      const archive = await assets.pack(codes, names);
      return reply.type('application/zip').send(Buffer.from(archive));
    },
  );

  const showAsset = async (
    { params }: FastifyRequest<Route<'code' | 'name'>>,
    reply: FastifyReply,
  ) => {
    const asset = await assets.read(params.code, params.name);
    if (!asset) {
      throw notFound(`project ${params.code} has no file ${params.name}`);
    }
    // With `||`, an empty content type falls back to plain bytes too, which `??` would let
    // through.
    return reply
      .type(asset.contentType || 'application/octet-stream')
      .send(Buffer.from(asset.content));
  };
  server.get('/asset/:code/get-one/:name', showAsset);
  // Files that came from older projects are known by this address.
  server.get('/dev/asset/:code/get-one/:name', showAsset);

  server.post<{ Body: { logs: object[] } }>(
    '/log/save-from-device',
    { schema: { body: sentLog } },
    ({ body }) => {
      deviceLog.add(body.logs);
      return {};
    },
  );
}

/** Projects may name this server wherever it runs. */
function nameServer<Information extends { globalValues: { key: string; value: string }[] }>(
  information: Information,
  { serverAddress }: FastifyRequest,
): Information {
  // The list is built anew, so the information passed in keeps its "{server}", and a player who
  // comes by another address gets that one. Every occurrence in a value is replaced.
  const globalValues = information.globalValues.map(({ key, value }) => ({
    key,
    value: value.replaceAll('{server}', serverAddress),
  }));
  return { ...information, globalValues };
}

/** Where anybody can see a media file. */
export function assetAddress(
  { serverAddress }: FastifyRequest,
  code: string,
  name: string,
): string {
  // Each part is encoded before joining, so that a slash inside a name stays within its segment:
  // "a/b.png" becomes "a%2Fb.png" and still matches the single `:name` of the route.
  const path = [code, 'get-one', name].map(encodeURIComponent).join('/');
  return `${serverAddress}/asset/${path}`;
}
