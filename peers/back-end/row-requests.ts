import type { FastifyInstance } from 'fastify';
import type { Guard } from './access.ts';
import type { BackEnd } from './back-end.ts';
import { showMedia } from './document-values.ts';
import type { BackEndDocument } from './documents.ts';
import { showFormerNames } from './former-names.ts';

/** The rows that a table on a page shows. It sends no credentials, so each table has to be open by itself. */
export function registerRowRequests(server: FastifyInstance, backEnd: BackEnd, guard: Guard): void {
  server.get<{ Params: { code: string; table: string }; Querystring: Record<string, string> }>(
    '/back-end/:code/:table',
    async (request) => {
      const { code, table: name } = request.params;
      await guard(code, request.headers.authorization, name);
      const { tables } = await backEnd.open(code);
      const table = tables.table(name);
      const rows = filterRows(showFormerNames(table, tables.all(name)), request.query);
      return showFormerNames(table, showMedia(table, rows, request));
    },
  );
}

/** The rows that hold the text of "search" somewhere, and each other text in the column that it names. */
function filterRows(
  rows: BackEndDocument[],
  { search = '', ...columns }: Record<string, string>,
): BackEndDocument[] {
  const text = simplify(search);
  const filters = Object.entries(columns).map(([column, value]) => [column, simplify(value)]);
  return rows.filter((row) => {
    const fields = Object.keys(row).filter((name) => !name.startsWith('xxx_'));
    return (
      !row['xxx_deleted'] &&
      fields.some((name) => simplify(row[name]).includes(text)) &&
      filters.every(([column, value]) => simplify(row[column]).includes(value))
    );
  });
}

/** As people search: "ecole" finds "École". */
function simplify(value: unknown): string {
  return String(value ?? '')
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase();
}
