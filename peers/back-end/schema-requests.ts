import type { FastifyInstance } from 'fastify';
import type { Migration, Table } from '#lib/documents/config-document';
import type { RequireDesigner } from '../configuration/designer-requests.ts';
import { RequestFailure } from '../failure.ts';
import type { BackEnd } from './back-end.ts';

interface SchemaUpdate {
  migrations: Migration[];
  tables: Table[];
}

/** Brings the tables of a project up to date with what its designer sends. */
export function registerSchemaRequests(
  server: FastifyInstance,
  backEnd: BackEnd,
  requireDesigner: RequireDesigner,
): void {
  server.post<{ Params: { code: string }; Body: SchemaUpdate }>(
    '/back/:code/create-or-update',
    async ({ params, headers, body }) => {
      requireDesigner(headers.authorization);
      const { tables } = await backEnd.open(params.code);
      try {
        tables.follow({
          migrations: Object.fromEntries(body.migrations.map((entry) => [entry.id, entry])),
          tables: Object.fromEntries(body.tables.map((table) => [table.name, table])),
        });
      } catch (error) {
        throw new RequestFailure(400, 'InvalidSchemaException', (error as Error).message);
      }
      return {};
    },
  );
}
