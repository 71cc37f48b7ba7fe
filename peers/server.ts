import cors from '@fastify/cors';
import type { FastifyInstance } from 'fastify';
import { dirname, join } from 'node:path';
import { guardBackEnd } from './back-end/access.ts';
import { BackEnd } from './back-end/back-end.ts';
import type { BackEndOptions } from './back-end/back-end.ts';
import { registerDocumentRequests } from './back-end/document-requests.ts';
import { registerRowRequests } from './back-end/row-requests.ts';
import { registerSchemaRequests } from './back-end/schema-requests.ts';
import { compressAnswers } from './compression.ts';
import { createServer } from './https.ts';
import type { HttpsOptions } from './https.ts';
import { registerDesignerRequests } from './configuration/designer-requests.ts';
import { registerEmulator } from './configuration/emulator.ts';
import { registerLiveReads } from './configuration/live-requests.ts';
import { registerPlayerRequests } from './configuration/player-requests.ts';
import type { ProjectReview } from './configuration/project-review.ts';
import { createConfigurationServices } from './configuration/services.ts';
import type { ConfigurationServices } from './configuration/services.ts';
import { openDatabase } from './database.ts';
import { Identity } from './identity/identity.ts';
import { registerSignInRequests } from './identity/sign-in-requests.ts';
import type { Journal } from './journal.ts';
import { nameAddress } from './server-address.ts';
import { refuseStrangers } from './visitors.ts';
import type { Visitors } from './visitors.ts';

export interface PeersOptions {
  /** The SQLite file, or ":memory:". */
  dataFile: string;
  /** The folder that holds a folder for each project. */
  projectsFolder: string;
  /** Where people reach the servers, when that is not the address at which a proxy asks them. */
  address?: string;
  /** Whose pages may ask. Without it, only programs are answered. */
  visitors?: Visitors;
  /** For how many seconds a token of a signed-in user is good; an hour when absent. */
  tokenSeconds?: number;
  /** Where the phone build is served on the same host. */
  phonePort?: number;
  /** Whether the files of the projects are being edited: faults in them are told then. */
  reviewsFiles?: boolean;
  /** The key and certificate with which the servers speak https. */
  https?: HttpsOptions | null;
  /** For tests: what the project back end holds, to fill and to read it, with a clock of their own. */
  backEnd?: BackEnd;
  /** For tests: remembers what was asked, passwords included, and makes requests go wrong. */
  journal?: Journal;
}

/** The servers that an application talks to, in one process: configuration, project back end, identity. */
export async function createPeers(options: PeersOptions): Promise<FastifyInstance> {
  const server = createServer(options.https, { bodyLimit: 200 * 1024 * 1024 });
  const database = openDatabase(options.dataFile);
  const configuration = createConfigurationServices(database, options.projectsFolder);
  const identity = new Identity(database, options.tokenSeconds);
  const backEnd =
    options.backEnd ?? new BackEnd(configuration.projects, findFolder(options.dataFile));

  nameAddress(server, options.address);
  refuseStrangers(server, options.visitors, options.address);
  await server.register(cors, { origin: true, methods: ['GET', 'POST', 'PUT', 'DELETE'] });
  compressAnswers(server);
  server.addHook('onRequest', ({ headers }) => identity.slowDown(headers.authorization));
  options.journal?.register(server);
  server.setErrorHandler<Error & { statusCode?: number; errorCode?: string }>(
    (error, request, reply) => {
      const statusCode = error.statusCode ?? 500;
      if (statusCode >= 500) {
        console.error(`${request.method} ${request.url}`, error);
      }
      return reply
        .status(statusCode)
        .send({ errorCode: error.errorCode ?? error.name, message: error.message });
    },
  );
  server.setNotFoundHandler((request, reply) =>
    reply
      .status(404)
      .send({ errorCode: 'NotFoundException', message: `nothing at ${request.url}` }),
  );
  server.addHook('onClose', async () => {
    database.close();
    await backEnd.close();
  });

  const requireDesigner = (authorization: string | undefined) =>
    identity.requireSender(authorization, 'designers');
  registerPlayerRequests(
    server,
    configuration,
    options.reviewsFiles && (await loadReview(configuration)),
  );
  registerLiveReads(server, configuration);
  registerDesignerRequests(server, configuration, backEnd, requireDesigner);
  registerEmulator(server, configuration.testRuns, options.phonePort);
  registerSignInRequests(server, identity);

  const guard = guardBackEnd(configuration.files, identity);
  registerSchemaRequests(server, backEnd, requireDesigner);
  registerRowRequests(server, backEnd, guard);
  await server.register((scope) => registerDocumentRequests(scope, backEnd, guard));
  return server;
}

/** It needs the compiler, which nobody else should wait for. */
async function loadReview({ files, assets }: ConfigurationServices): Promise<ProjectReview> {
  const { ProjectReview } = await import('./configuration/project-review.ts');
  return new ProjectReview(files, assets);
}

/** Documents and their files lie beside the data file. */
function findFolder(dataFile: string): BackEndOptions {
  return dataFile === ':memory:' ? {} : { folder: join(dirname(dataFile), 'back-end') };
}
