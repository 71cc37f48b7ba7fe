import type { FastifyInstance } from 'fastify';
import type { DatabaseSync } from 'node:sqlite';
import { notFound } from '../failure.ts';

type Route<Names extends string> = { Params: Record<Names, string>; Body: Record<string, unknown> };

/** The back end of the sample projects: plain documents by table. Synchronisation gets a file beside this one. */
export function registerDocumentRequests(server: FastifyInstance, database: DatabaseSync): void {
  server.get<Route<'code' | 'table'>>('/back-end/:code/:table', ({ params }) =>
    database
      .prepare('SELECT * FROM documents WHERE project_code = ? AND table_name = ? ORDER BY id')
      .all(params.code, params.table)
      .map(readDocument),
  );

  server.post<Route<'code' | 'table'>>('/back-end/:code/:table', ({ params, body }) => {
    const { lastInsertRowid } = database
      .prepare(
        'INSERT INTO documents (project_code, table_name, content, updated_at) VALUES (?, ?, ?, ?)',
      )
      .run(params.code, params.table, JSON.stringify(body ?? {}), new Date().toISOString());
    return { ...body, id: Number(lastInsertRowid) };
  });

  server.post<Route<'code' | 'table' | 'id'>>('/back-end/:code/:table/:id', (request) => {
    const { code, table, id } = request.params;
    const row = database
      .prepare('SELECT * FROM documents WHERE project_code = ? AND table_name = ? AND id = ?')
      .get(code, table, id);
    if (!row) {
      throw notFound(`${table} has no document ${id}`);
    }
    const changed = { ...readDocument(row), ...request.body, id: Number(id) };
    database
      .prepare('UPDATE documents SET content = ?, updated_at = ? WHERE id = ?')
      .run(JSON.stringify(changed), new Date().toISOString(), id);
    return changed;
  });
}

function readDocument(row: Record<string, unknown>): Record<string, unknown> {
  return { ...JSON.parse(String(row['content'])), id: row['id'] };
}
