import type { FastifyInstance } from 'fastify';
import { hostname, networkInterfaces } from 'node:os';
import { RequestFailure } from './failure.ts';

const MOST_TOLD = 100;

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
  address?: string,
): void {
  const isKnown = (origin: string) => {
    const { protocol, hostname: name, port } = new URL(origin);
    const usualPort = protocol === 'https:' ? 443 : 80;
    return origins.includes(origin) || (isHere(name) && ports.includes(Number(port) || usualPort));
  };
  const isOwnName = (host: string) =>
    isHere(host) || [address, ...origins].some((each) => each && new URL(each).hostname === host);
  const told = new Set<string>();
  const refuse = (reason: string) => {
    // A page can't say why it got no answer. Anybody may send any name: the terminal doesn't show them for ever.
    if (!told.has(reason) && told.size < MOST_TOLD) {
      told.add(reason);
      console.warn(`\nRefused: ${reason.replace(/\p{Cc}+/gu, ' ')}`);
    }
    return new RequestFailure(403, 'UnknownVisitorException', reason);
  };
  server.addHook('onRequest', async ({ headers: { host, origin } }, reply) => {
    if (origins.length === 0) {
      // Pictures are asked for without an origin.
      reply.header('cross-origin-resource-policy', 'same-site');
    }
    // A name that somebody else owns can lead here, too: then the browser takes his page for one of ours.
    if (!URL.canParse(`http://${host}`) || !isOwnName(new URL(`http://${host}`).hostname)) {
      throw refuse(`neither ADDRESS nor ORIGINS says that this server is called ${host}`);
    }
    if (origin !== undefined && !(URL.canParse(origin) && isKnown(origin))) {
      throw refuse(`ORIGINS does not name ${origin}, and it is no page of npm start`);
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
