/*
 * Passes the requests of a browser on with fetch and changes some of the answers. Pages get the
 * script at the start of their head, and worker files get it before their own code. The text of
 * the service worker holds hashes of such files, so these are exchanged for the hashes of the
 * patched content. The caller owns the server that is returned and has to close it.
 */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { Server } from 'node:http';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';

/** What concerns only the way to this proxy. */
const CONNECTION = [
  'host',
  'connection',
  'proxy-connection',
  'content-length',
  'transfer-encoding',
];

function hash(content: string): string {
  return createHash('sha256').update(content).digest('base64');
}

/** Stands between a browser and the servers, and puts a script before those of the page and of its workers. */
export async function startPatchingProxy(script: string): Promise<Server> {
  const added = await readFile(join(import.meta.dirname, script), 'utf8');
  const patch = (path: string, text: string): string => {
    if (/^\/worker-[^/]*\.js$/.test(path)) {
      return added + text;
    }
    // With a function as the replacement, dollar signs in the script stay as they are; in a plain
    // string, "$&" would be expanded.
    return text.replace('<head>', () => `<head><script>${added}</script>`);
  };
  /** The worker that keeps the application compares the content of each file. */
  const patchHashes = async (origin: string, text: string): Promise<string> => {
    let patched = text;
    // Each file is fetched from the server itself, unpatched, to get the hash to look for. It must
    // go through the same patch as the answers below, or the two would differ.
    for (const path of ['/', ...(text.match(/\/worker-[^/]*?\.js/g) ?? [])]) {
      const content = await (await fetch(origin + path)).text();
      patched = patched.replace(hash(content), hash(patch(path, content)));
    }
    return patched;
  };
  const proxy = createServer(async (request, reply) => {
    try {
      const { origin, pathname } = new URL(request.url!);
      const body = await buffer(request);
      const headers = new Headers(request.headers as Record<string, string>);
      headers.set('accept-encoding', 'identity');
      CONNECTION.forEach((name) => headers.delete(name));
      // Redirects are left for the browser to follow, and an empty body is left out because fetch
      // refuses one with GET.
      const answer = await fetch(request.url!, {
        method: request.method,
        headers,
        body: body.length > 0 ? new Uint8Array(body) : undefined,
        redirect: 'manual',
      });
      const given = Object.fromEntries(answer.headers);
      // The body is already unpacked and may have grown by the script, so the old length and
      // encoding would be wrong.
      delete given['content-length'];
      delete given['content-encoding'];
      const isPage = given['content-type']?.includes('text/html');
      let content: Buffer | string = Buffer.from(await answer.arrayBuffer());
      if (pathname === '/ngsw-worker.js') {
        content = await patchHashes(origin, content.toString());
      } else if (isPage || pathname.startsWith('/worker-')) {
        content = patch(pathname, content.toString());
      }
      reply.writeHead(answer.status, given).end(content);
    } catch {
      // A server that cannot be reached thus looks like a broken connection to the browser, not
      // like an answer with an error.
      request.socket.destroy();
    }
  });
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve));
  return proxy;
}
