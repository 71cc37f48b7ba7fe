import type { FastifyInstance } from 'fastify';
import type { Push } from '#lib/documents/server-messages';
import { Journal } from '../../../peers/journal.ts';

/** Makes of the configuration server one that refuses no push, knows no edit again and answers just `{}`. */
export class SimpleServer extends Journal {
  override register(server: FastifyInstance): void {
    super.register(server);
    const isPush = (url: string) => url.includes('/save-config/');
    server.addHook('preHandler', async ({ url, body }) => {
      if (isPush(url)) {
        const push = body as Push;
        delete push.baseCommitId;
        push.commits.forEach((commit) => delete commit.id);
      }
    });
    server.addHook('onSend', async ({ url }, reply, payload) =>
      isPush(url) && reply.statusCode === 200 ? '{}' : payload,
    );
  }
}
