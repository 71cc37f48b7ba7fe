import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { compressAnswers } from './compression.ts';
import { createServer } from './https.ts';
import type { HttpsOptions } from './https.ts';

/** The build puts the content of such a file into its address, so it never changes. */
const LASTING_ADDRESS = /-[\w-]{8}\.(?:js|css|svg|woff2)$|\.wasm\?\w{8}$/;

/** Members of `environment.json`. */
export interface EnvironmentSettings {
  [name: string]: unknown;
  installation?: object;
}

/**
 * Serves one built application. Its environment names the peers by the host under which the page was
 * opened, so that a phone in the same network finds them too, unless they have an address
 * of their own. The settings replace those of the build.
 */
export async function createSite(
  folder: string,
  peersPort: number,
  { installation, ...settings }: EnvironmentSettings = {},
  https?: HttpsOptions | null,
  peersAddress?: string,
): Promise<FastifyInstance> {
  const site = createServer(https);
  compressAnswers(site);
  site.get('/environment.json', async (request) => {
    const file = await readFile(join(folder, 'environment.json'), 'utf8');
    const peers = peersAddress ?? `${request.protocol}://${request.hostname}:${peersPort}`;
    const environment = JSON.parse(file.replaceAll('http://localhost:4300', peers));
    return {
      ...environment,
      ...settings,
      installation: { ...environment.installation, ...installation },
    };
  });
  if (https) {
    // Whoever has signed the certificate stands last. A phone that trusts it keeps the application.
    const authority = String(https.cert)
      .match(/-+BEGIN CERTIFICATE[^]+?END CERTIFICATE-+/g)
      ?.at(-1);
    site.get('/certificate.crt', (_, reply) =>
      reply.type('application/x-x509-ca-cert').send(authority),
    );
  }
  await site.register(files, {
    root: folder,
    preCompressed: true,
    setHeaders(answer) {
      if (LASTING_ADDRESS.test(answer.request.url)) {
        answer.header('cache-control', 'public, max-age=31536000, immutable');
      }
    },
  });
  site.setNotFoundHandler((request, reply) => {
    // Routes of pages may look like names of files.
    const isPage = request.headers.accept?.includes('text/html');
    return isPage ? reply.sendFile('index.html') : reply.status(404).send();
  });
  return site;
}
