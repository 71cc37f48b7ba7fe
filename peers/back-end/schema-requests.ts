/*
 * Has the tables of a project follow the migrations and tables that its designer sends. Fastify
 * checks the body against the schema before the handler runs, which then checks the designer,
 * opens the project and turns both lists into records by id and by name, as follow takes them.
 */
import type { FastifyInstance } from 'fastify';
import type { BackEndSchema } from '#lib/documents/server-messages';
import type { RequireDesigner } from '../configuration/designer-requests.ts';
import { RequestFailure } from '../failure.ts';
import type { BackEnd } from './back-end.ts';

const text = { type: 'string' };
const field = {
  type: 'object',
  required: ['name', 'type'],
  properties: { name: text, type: text, oldName: text },
};
const fields = { type: 'array', items: field };
const migration = {
  type: 'object',
  required: ['id'],
  properties: { id: text, tableName: text, fields },
};
const table = {
  type: 'object',
  required: ['name', 'fields'],
  properties: { name: text, uniqKey: text, fields },
};
const schemaUpdate = {
  type: 'object',
  required: ['migrations', 'tables'],
  properties: {
    migrations: { type: 'array', items: migration },
    tables: { type: 'array', items: table },
  },
};

/** Brings the tables of a project up to date with what its designer sends. */
export function registerSchemaRequests(
  server: FastifyInstance,
  backEnd: BackEnd,
  requireDesigner: RequireDesigner,
): void {
  server.post<{ Params: { code: string }; Body: BackEndSchema }>(
    '/back/:code/create-or-update',
    { schema: { body: schemaUpdate } },
    async ({ params, headers, body }) => {
      requireDesigner(headers.authorization);
      const { tables } = await backEnd.open(params.code);
      try {
        // Of two entries with the same id or name, the last one counts.
        tables.follow({
          migrations: Object.fromEntries(body.migrations.map((entry) => [entry.id, entry])),
          tables: Object.fromEntries(body.tables.map((table) => [table.name, table])),
        });
      } catch (error) {
        // Whatever makes follow fail is answered with 400, and adapt has put the former tables
        // back by then. A failure of open stands outside the try and keeps its own status.
        throw new RequestFailure(400, 'InvalidSchemaException', (error as Error).message);
      }
      return {};
    },
  );
}
