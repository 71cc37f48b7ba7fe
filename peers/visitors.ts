import type { FastifyInstance } from 'fastify';
import { hostname, networkInterfaces } from 'node:os';
import { RequestFailure } from './failure.ts';

/** Whose pages may ask the servers. Both lists may still grow while the servers run. */
export interface Visitors {
  /** The ports of this machine at which the applications are served. */
  ports?: number[];
  /** Further pages, by their origin: "https://player.example". This machine may go by their names, too. */
  origins?: string[];
}

/**
 * Refuses what a page of somebody else asks for, before anything is done. Whoever opens such a page is on
 * this machine, so it doesn't help that nobody else reaches the servers. Programs send no origin, and go on.
 */
export function refuseStrangers(
  server: FastifyInstance,
  { ports = [], origins = [] }: Visitors = {},
): void {
  const isKnown = (origin: string) => {
    const { protocol, hostname: name, port } = new URL(origin);
    const usualPort = protocol === 'https:' ? 443 : 80;
    return origins.includes(origin) || (isHere(name) && ports.includes(Number(port) || usualPort));
  };
  const isOwnName = (host: string) =>
    isHere(host) || origins.some((origin) => new URL(origin).hostname === host);
  server.addHook('onRequest', async ({ headers: { host, origin } }, reply) => {
    if (origins.length === 0) {
      // Pictures are asked for without an origin.
      reply.header('cross-origin-resource-policy', 'same-site');
    }
    // A name that somebody else owns can lead here, too: then the browser takes his page for one of ours.
    if (!URL.canParse(`http://${host}`) || !isOwnName(new URL(`http://${host}`).hostname)) {
      throw refusal(`no server of this machine is called ${host}`);
    }
    if (origin !== undefined && !(URL.canParse(origin) && isKnown(origin))) {
      throw refusal(`ORIGINS does not name ${origin}, and it is no page of npm start`);
    }
  });
}

/** Whether a host is this machine, by one of its names or addresses. */
function isHere(host: string): boolean {
  const name = host.replace(/^\[|\]$/g, '');
  const ownName = hostname().toLowerCase();
  return (
    ['localhost', ownName, `${ownName}.local`].includes(name) ||
    Object.values(networkInterfaces()).some((each) => each?.some(({ address }) => address === name))
  );
}

function refusal(reason: string): RequestFailure {
  return new RequestFailure(403, 'UnknownVisitorException', reason);
}
