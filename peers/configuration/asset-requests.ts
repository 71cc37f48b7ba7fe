/*
 * Lists, stores and deletes the media files of a project for designers. The handlers look the
 * project up first and go on with the code that the lookup answers, not the one in the path, so a
 * rejected lookup ends the request before any file is touched.
 */
import type { FastifyInstance } from 'fastify';
import type { SentAsset, ServerAsset } from '#lib/documents/server-messages';
import { assetAddress } from './player-requests.ts';
import type { ConfigurationServices } from './services.ts';

type Route<Names extends string = 'code'> = { Params: Record<Names, string> };

const sentAsset = {
  type: 'object',
  required: ['id', 'file', 'contentType', 'extension'],
  properties: {
    id: { type: 'string', minLength: 1 },
    file: { type: 'string' },
    contentType: { type: 'string' },
    extension: { type: 'string' },
  },
};

/** The media files of a project, which its versions may use. */
export function registerAssetRequests(
  server: FastifyInstance,
  { projects, assets }: ConfigurationServices,
): void {
  server.get<Route>('/asset/:code/get-all', async (request): Promise<ServerAsset[]> => {
    const { code } = await projects.find(request.params.code);
    const entries = await assets.list(code);
    return entries.map((entry) => ({
      ...entry,
      serverUr: assetAddress(request, code, entry.assetName),
    }));
  });

  server.post<Route & { Body: SentAsset }>(
    '/asset/:code/create',
    { schema: { body: sentAsset } },
    async ({ params, body }) => {
      const { code } = await projects.find(params.code);
      // `Buffer.from` skips characters outside base64 instead of throwing.
      assets.add(code, { ...body, content: Buffer.from(body.file, 'base64') });
      return {};
    },
  );

  server.delete<Route<'code' | 'name'>>('/asset/:code/delete/:name', async ({ params }) => {
    const { code } = await projects.find(params.code);
    // Awaited, since a file in the project's folder makes this reject with a conflict, which has
    // to replace the empty answer.
    await assets.remove(code, params.name);
    return {};
  });
}
