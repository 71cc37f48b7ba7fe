import type { FastifyInstance } from 'fastify';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';

const compress = promisify(brotliCompress);
// Above this an answer shrinks little more and takes much longer.
const params = { [constants.BROTLI_PARAM_QUALITY]: 9 };

/** Sends texts and programs compressed, as the servers of a published application do. */
export function compressAnswers(server: FastifyInstance): void {
  server.addHook('onSend', async (request, reply, payload) => {
    const canShrink = /json|javascript|text|svg|wasm/.test(String(reply.getHeader('content-type')));
    const isUnderstood = /\bbr\b/.test(String(request.headers['accept-encoding']));
    if (!payload || !canShrink || !isUnderstood || request.method === 'HEAD') {
      return payload;
    }
    const content = payload instanceof Readable ? await buffer(payload) : (payload as string);
    reply.header('content-encoding', 'br').removeHeader('content-length');
    return compress(content, { params });
  });
}
