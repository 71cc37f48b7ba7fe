import cors from '@fastify/cors';
import multipart from '@fastify/multipart';
import type { MultipartFile } from '@fastify/multipart';
import fastify from 'fastify';
import type { FastifyInstance } from 'fastify';
import { registerDocumentRequests } from './back-end/document-requests.ts';
import { compressAnswers } from './compression.ts';
import { registerDesignerRequests } from './configuration/designer-requests.ts';
import { registerEmulator } from './configuration/emulator.ts';
import { registerLiveReads } from './configuration/live-requests.ts';
import { registerPlayerRequests } from './configuration/player-requests.ts';
import { createConfigurationServices } from './configuration/services.ts';
import { openDatabase } from './database.ts';
import { Identity } from './identity/identity.ts';
import { registerSignInRequests } from './identity/sign-in-requests.ts';
import { Journal } from './journal.ts';

export interface PeersOptions {
  /** The SQLite file, or ":memory:". */
  dataFile: string;
  /** The folder that holds a folder for each project. */
  projectsFolder: string;
  /** For how many seconds a token of a signed-in user is good; an hour when absent. */
  tokenSeconds?: number;
  /** Where the phone build is served on the same host. */
  phonePort?: number;
}

/** The servers that an application talks to, in one process: configuration, project back end, identity. */
export async function createPeers(options: PeersOptions): Promise<FastifyInstance> {
  const server = fastify({ bodyLimit: 200 * 1024 * 1024 });
  const database = openDatabase(options.dataFile);
  const configuration = createConfigurationServices(database, options.projectsFolder);
  const identity = new Identity(database, options.tokenSeconds);

  await server.register(cors, { origin: true, methods: ['GET', 'POST', 'PUT', 'DELETE'] });
  await server.register(multipart, { attachFieldsToBody: 'keyValues', onFile: describeFile });
  compressAnswers(server);
  new Journal().register(server);
  registerPlayerRequests(server, configuration);
  registerLiveReads(server, configuration);
  registerDesignerRequests(server, configuration, (authorization) =>
    identity.requireSender(authorization, 'designers'),
  );
  registerEmulator(server, options.phonePort);
  registerDocumentRequests(server, database);
  registerSignInRequests(server, identity);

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
  server.addHook('onClose', async () => database.close());
  return server;
}

/** Of an uploaded file, documents and the journal hold what it was. */
async function describeFile(part: MultipartFile): Promise<void> {
  const { length: size } = await part.toBuffer();
  const description = { file: part.filename, type: part.mimetype, size };
  Object.assign(part, { value: description });
}
