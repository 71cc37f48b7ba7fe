/*
 * Puts the routes that designers use into one Fastify plugin, so that they share a sign-in check
 * and a JSON parser that accepts empty bodies. Hook and parser belong to the plugin's own scope
 * and leave routes registered elsewhere on the server as they are. The register functions add
 * their routes to that scope, not to the outer server.
 */
import type { FastifyInstance } from 'fastify';
import type { BackEnd } from '../back-end/back-end.ts';
import { registerAssetRequests } from './asset-requests.ts';
import { registerBranchRequests } from './branch-requests.ts';
import { registerLiveSaves } from './live-requests.ts';
import { registerOlderProjectRequests } from './older-project-requests.ts';
import { registerProjectRequests } from './project-requests.ts';
import { registerSavedVersionRequests } from './saved-version-requests.ts';
import type { ConfigurationServices } from './services.ts';
import { registerTagRequests } from './tag-requests.ts';
import { registerTestRequests } from './test-requests.ts';

/** Fails with the status 401 unless the header names a signed-in designer. */
export type RequireDesigner = (authorization: string | undefined) => unknown;

/** What designers ask of the configuration server. */
export function registerDesignerRequests(
  server: FastifyInstance,
  services: ConfigurationServices,
  backEnd: BackEnd,
  requireDesigner: RequireDesigner,
): void {
  void server.register(async (designer) => {
    // Fastify runs this before it reads the body, so a request that fails here is never parsed and
    // reaches no route.
    designer.addHook('onRequest', async ({ headers }) => {
      requireDesigner(headers.authorization);
    });
    allowEmptyBodies(designer);
    registerProjectRequests(designer, services);
    registerBranchRequests(designer, services, backEnd);
    registerLiveSaves(designer, services);
    registerTagRequests(designer, services);
    registerSavedVersionRequests(designer, services, backEnd);
    registerAssetRequests(designer, services);
    registerTestRequests(designer, services);
    registerOlderProjectRequests(designer, services);
  });
}

/** The designer announces JSON in every request, also where it sends none. */
function allowEmptyBodies(server: FastifyInstance): void {
  // With 'error' twice, the parser refuses bodies with a `__proto__` key or a `constructor` key
  // that holds a `prototype`, instead of dropping these keys.
  const parse = server.getDefaultJsonParser('error', 'error');
  // The default parser fails on an empty text, so such a body skips it and reaches the route as
  // undefined.
  server.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) =>
    body.length > 0 ? parse(request, String(body), done) : done(null, undefined),
  );
}
