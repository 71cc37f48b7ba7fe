import type { FastifyInstance } from 'fastify';
import { createHash } from 'node:crypto';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';

const compress = promisify(brotliCompress);
// Above these an answer shrinks little more and takes much longer.
const PROGRAM_QUALITY = 9;
const DATA_QUALITY = 5;

/** What was compressed already, by its content: the same programs go out again and again. */
const compressed = new Map<string, Promise<Buffer>>();

/** Sends texts and programs compressed, as the servers of a published application do. */
export function compressAnswers(server: FastifyInstance): void {
  server.addHook('onSend', async (request, reply, payload) => {
    const type = String(reply.getHeader('content-type'));
    const canShrink = /json|javascript|text|svg|wasm/.test(type);
    const isUnderstood = /\bbr\b/.test(String(request.headers['accept-encoding']));
    const isCompressed = reply.hasHeader('content-encoding');
    if (!payload || !canShrink || !isUnderstood || isCompressed || request.method === 'HEAD') {
      return payload;
    }
    const content = payload instanceof Readable ? await buffer(payload) : (payload as string);
    reply.header('content-encoding', 'br').removeHeader('content-length');
    const quality = type.includes('json') ? DATA_QUALITY : PROGRAM_QUALITY;
    const params = { [constants.BROTLI_PARAM_QUALITY]: quality };
    if (!reply.hasHeader('etag')) {
      return compress(content, { params });
    }
    // Every address of a page shows the same file.
    const key = createHash('sha256').update(content).digest('base64');
    const answer = compressed.get(key) ?? compress(content, { params });
    compressed.set(key, answer);
    return answer;
  });
}
