import files from '@fastify/static';
import fastify from 'fastify';
import type { FastifyInstance } from 'fastify';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { compressAnswers } from './compression.ts';

/**
 * Serves one built application. Its environment names the peers by the host under which the page was
 * opened, so that a phone in the same network finds them too.
 */
export async function createSite(folder: string, peersPort: number): Promise<FastifyInstance> {
  const site = fastify();
  compressAnswers(site);
  site.get('/environment.json', async (request) => {
    const environment = await readFile(join(folder, 'environment.json'), 'utf8');
    const peers = `${request.protocol}://${request.hostname}:${peersPort}`;
    return JSON.parse(environment.replaceAll('http://localhost:4300', peers));
  });
  await site.register(files, { root: folder });
  site.setNotFoundHandler((request, reply) => {
    // Routes of pages may look like names of files.
    const isPage = request.headers.accept?.includes('text/html');
    return isPage ? reply.sendFile('index.html') : reply.status(404).send();
  });
  return site;
}
