/*
 * Creates the fastify server for both protocols, so that callers needn't tell them apart.
 */
import fastify from 'fastify';
import type { FastifyHttpsOptions, FastifyInstance, FastifyServerOptions } from 'fastify';
import type { Server } from 'node:https';

export interface HttpsOptions {
  key: Buffer;
  cert: Buffer;
}

/** Speaks https when there is a certificate. */
export function createServer(
  https: HttpsOptions | null = null,
  options: FastifyServerOptions = {},
): FastifyInstance {
  // Written last, https wins over a setting of that name in the options; null gives plain http.
  const settings: FastifyHttpsOptions<Server> = { ...(options as object), https };
  return fastify(settings) as unknown as FastifyInstance;
}
