import type { FastifyInstance, FastifyRequest } from 'fastify';

declare module 'fastify' {
  interface FastifyRequest {
    /** Where whoever asks reaches this server. All addresses that it hands out begin so. */
    serverAddress: string;
  }
}

/** Only the operator knows the address of a proxy. Without one, it is the address that was asked. */
export function nameAddress(server: FastifyInstance, address?: string): void {
  server.decorateRequest('serverAddress', {
    getter(this: FastifyRequest) {
      return address ?? `${this.protocol}://${this.host}`;
    },
  });
}
