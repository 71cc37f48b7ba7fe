/*
 * Answers two requests about the files of older projects: one lists their names, the other has
 * `assets` copy one of them under a new name.
 */
import type { FastifyInstance } from 'fastify';
import { notFound } from '../failure.ts';
import type { ConfigurationServices } from './services.ts';

type Route<Names extends string = 'code'> = { Params: Record<Names, string> };

const copy = {
  type: 'object',
  required: ['sourceKey', 'destinationKey'],
  properties: { sourceKey: { type: 'string' }, destinationKey: { type: 'string' } },
};

/** What the designer needs to bring older projects up to date: their media files, and copies of them. */
export function registerOlderProjectRequests(
  server: FastifyInstance,
  { projects, files, assets }: ConfigurationServices,
): void {
  server.get<Route>('/dev/v2/project/:code/config', async ({ params }) => {
    const { code } = await projects.find(params.code);
    const names = await files.olderAssetNames(code);
    return { assets: names.map((name) => ({ name })) };
  });

  server.put<{ Body: { sourceKey: string; destinationKey: string } }>(
    '/dev/utils/copy-s3-file',
    { schema: { body: copy } },
    async ({ body }) => {
      // The source "a/b/c.png" gives the code "a" and the path "b/c.png". Of the destination only
      // the last segment counts, so "x/y/logo.png" gives "logo.png".
      const [code, ...path] = body.sourceKey.split('/');
      const name = body.destinationKey.split('/').at(-1) as string;
      // A falsy answer means that nothing was copied, and it has to become a failure here, or the
      // request would report success.
      if (!(await assets.copyOlder(code, path.join('/'), name))) {
        throw notFound(`there is no file ${body.sourceKey}`);
      }
      return { CopyObjectResult: { ETag: name } };
    },
  );
}
