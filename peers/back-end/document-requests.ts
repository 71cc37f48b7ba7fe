import multipart from '@fastify/multipart';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { notFound, RequestFailure } from '../failure.ts';
import type { Guard } from './access.ts';
import type { BackEnd } from './back-end.ts';
import { getKeyName } from './columns.ts';
import { readValues, showMedia } from './document-values.ts';
import type { BackEndDocument } from './documents.ts';
import { showFormerNames } from './former-names.ts';
import { KeptFile } from './media-files.ts';
import type { ProjectTables } from './project-tables.ts';

type Route<Names extends string> = {
  Params: Record<Names, string>;
  Querystring: Record<string, string>;
  Body: Record<string, unknown>;
};

/**
 * The back end of a project as applications use it. In a synchronisation, the suffixes of the table "visit"
 * are "visit/documents" to pull, "visit" to create and "visit/" to change.
 */
export async function registerDocumentRequests(
  server: FastifyInstance,
  backEnd: BackEnd,
  guard: Guard,
): Promise<void> {
  server.addHook<Route<'code'>>('onRequest', ({ params, headers }) =>
    guard(params.code, headers.authorization),
  );
  await server.register(multipart, {
    attachFieldsToBody: 'keyValues',
    limits: { fieldSize: Infinity, fileSize: Infinity, parts: Infinity },
    async onFile(this: FastifyRequest, part) {
      const { media } = await backEnd.open((this.params as { code: string }).code);
      const name = await media.keep(part.file);
      const value = new KeptFile(part.filename, part.mimetype, part.file.bytesRead, name);
      Object.assign(part, { value });
    },
  });

  server.setErrorHandler<Error>((error) => {
    throw isFormDamaged(error)
      ? new RequestFailure(
          400,
          'UnreadableFormException',
          `the form can't be read: ${error.message}`,
        )
      : error;
  });

  /** Tells an application that its user may come in. */
  server.get<Route<'code'>>('/back-end/:code/', async ({ params }) => {
    const { tables } = await backEnd.open(params.code);
    return { currentTimestamp: tables.seconds() };
  });

  server.get<Route<'code' | 'name'>>(
    '/back-end/:code/media-files/:name',
    async (request, reply) => {
      const { code, name } = request.params;
      const { media } = await backEnd.open(code);
      const file = await media.read(name);
      if (!file) {
        throw notFound(`there is no file ${name}`);
      }
      return reply.type(file.type).send(file.content);
    },
  );

  server.get<Route<'code' | 'table'>>('/back-end/:code/:table/documents', async (request) => {
    const { params, query } = request;
    const { tables } = await backEnd.open(params.code);
    const all = tables.all(params.table);
    const table = tables.table(params.table);
    const isMirror = query['global_update'] === 'true';
    const documents = isMirror ? getMirror(all, Number(query['local_document_update'])) : all;
    return {
      currentTimestamp: tables.seconds(),
      asksForFields: true,
      documents: showCrossed(
        tables,
        params.table,
        showFormerNames(table, showMedia(table, documents, request)),
      ),
    };
  });

  server.route<Route<'code' | 'table' | 'key'>>({
    // Forms change documents by POST, too.
    method: ['POST', 'PUT'],
    url: '/back-end/:code/:table/:key?',
    schema: { body: { type: 'object' } },
    async handler(request) {
      const { params, body } = request;
      const { tables } = await backEnd.open(params.code);
      const table = tables.table(params.table);
      const keyName = getKeyName(table);
      // An address without the key leaves it to the document, which has none or -1 while it is new.
      const key = params.key || String(body?.[keyName] ?? '');
      const isForm = request.isMultipart();
      // Only a device still has it, and sends all of it.
      if (isForm && !body['xxx_fields'] && tables.hasLost(table.name, Number(key))) {
        const values = readValues(table, body, isForm);
        return { [keyName]: tables.insert(table.name, values, Number(key)) };
      }
      if (Number(key || -1) !== -1) {
        const stored = tables.find(table.name, key);
        const values = readValues(table, body, isForm, stored);
        if (Number(values.xxx_last_update)) {
          tables.updateFromDevice(table.name, key, values);
        } else {
          tables.update(table.name, key, values);
        }
        return { [keyName]: stored[keyName] };
      }
      const values = readValues(table, body, isForm);
      const isFromDevice = 'xxx_id' in (body ?? {});
      return {
        [keyName]: isFromDevice
          ? tables.insertOnce(table.name, values, body)
          : tables.insert(table.name, values),
      };
    },
  });
}

/** Adds to documents when those of their versions changed that others have replaced without knowing them. */
function showCrossed(tables: ProjectTables, name: string, documents: BackEndDocument[]): object[] {
  const crossed = tables.crossed.find(name);
  const keyName = getKeyName(tables.table(name));
  return documents.map((document) => {
    const times = crossed.get(Number(document[keyName]));
    return times ? { ...document, xxx_crossed: times } : document;
  });
}

/** The library that reads forms gives such failures no status. "Needle" is its word for what parts them. */
function isFormDamaged(error: Error): boolean {
  return !('statusCode' in error) && /multipart|needle/i.test(error.message);
}

/**
 * What a device gets that only mirrors a table: everything, or nothing while it has the newest document.
 * It will name the time of its first row, so that is the newest one.
 */
function getMirror(documents: BackEndDocument[], deviceHas: number): BackEndDocument[] {
  const newestFirst = documents.toSorted(
    (one, other) => Number(other['xxx_last_update']) - Number(one['xxx_last_update']),
  );
  return Number(newestFirst[0]?.['xxx_last_update']) > deviceHas ? newestFirst : [];
}
