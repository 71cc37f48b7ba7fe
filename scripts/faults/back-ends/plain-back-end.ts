/*
 * Serves over HTTP a back end that takes whole documents and keeps them and their files in memory.
 * A GET shows a table to the device that its authorization header names, and a hook then notes
 * which keys really went out in the answer. A POST turns the multipart fields into typed values,
 * stores pictures under their hash and inserts or updates. PlainTables compares what was noted
 * with later changes, so reading and writing have to use the same header text for one device.
 */
import multipart from '@fastify/multipart';
import type { FastifyInstance } from 'fastify';
import { mergeMedia } from '../../../peers/back-end/media-values.ts';
import type { DocumentValues } from '../../../peers/back-end/documents.ts';
import { getFields } from '../sample-tables.ts';
import type { TableName } from '../sample-tables.ts';
import type { Manners } from './manners.ts';
import { keepFiles, placeMedia } from './plain-pictures.ts';
import { PlainTables } from './plain-tables.ts';

interface Route {
  Params: { table: TableName; key?: string; name: string };
  Body: Record<string, unknown>;
}

/** A back end that somebody else has written. It takes whole documents, and knows nothing of devices. */
export class PlainBackEnd {
  readonly tables: PlainTables;
  private readonly files = new Map<string, Buffer>();
  private readonly manners: Manners;
  private readonly now: () => number;

  /** The clock answers milliseconds since 1970. */
  constructor(manners: Manners, now: () => number) {
    this.manners = manners;
    this.now = now;
    this.tables = new PlainTables(manners, now);
  }

  readonly media = {
    read: async (name: string) => {
      const content = this.files.get(name);
      return content && { content };
    },
  };

  /** Answers at "/plain/" from now on. */
  async register(server: FastifyInstance): Promise<void> {
    // File parts arrive in the body as buffers this way, by which `keepFiles` tells them from
    // text.
    await server.register(multipart, { attachFieldsToBody: 'keyValues' });
    server.get<Route>('/plain/media-files/:name', async ({ params }) =>
      this.files.get(params.name),
    );

    server.get<Route>('/plain/:table/documents', async ({ params: { table }, headers, host }) => {
      const documents = this.tables.show(table, String(headers.authorization)).map((document) => {
        const media = getFields(table, 'IMAGE', 'VIDEO').map(({ name }) => {
          const entries = String(document[name] ?? '[]').replace(
            /"(thumb|picture|video)":"/g,
            `$&http://${host}/plain/media-files/`,
          );
          return [name, JSON.parse(entries)];
        });
        return { ...document, ...Object.fromEntries(media) };
      });
      return { currentTimestamp: Math.round(this.now() / 1000), documents };
    });
    // What was said of the answer before has been done to it by now.
    server.addHook('onSend', async ({ params, headers, method }, reply, payload) => {
      const { table } = params as Route['Params'];
      // The route for files has no table, so reading a picture notes nothing.
      const isRead = method === 'GET' && reply.statusCode === 200 && !reply.sent && !!table;
      const keys = isRead && typeof payload === 'string' ? readKeys(payload) : undefined;
      if (keys) {
        this.tables.noteSeen(table, keys, String(headers.authorization));
      }
    });

    server.post<Route>('/plain/:table/:key?', async ({ params, headers, body }) => {
      const { table, key } = params;
      const author = String(headers.authorization);
      if (!key) {
        return { api_id: this.tables.insert(table, this.readValues(table, body), author) };
      }
      // An unknown key throws here, before any file of the request is kept. The document found
      // also supplies the media that the request is merged into.
      const stored = this.tables.find(table, key);
      this.tables.update(table, key, this.readValues(table, body, stored), author);
      return { api_id: Number(key) };
    });
  }

  /** A request leaves out what is empty. */
  private readValues(
    table: TableName,
    body: Record<string, unknown>,
    stored: Record<string, unknown> = {},
  ): DocumentValues {
    const parts = keepFiles(body, this.files);
    // By place, a lone part `photos_2_picture` replaces the third of three stored pictures.
    const merge = this.manners.readsPicturesByPlace ? placeMedia : mergeMedia;
    const values = getFields(table).map(({ name, type }) => {
      if (type === 'IMAGE' || type === 'VIDEO') {
        const entries = JSON.parse(String(stored[name] ?? '[]'));
        return [name, JSON.stringify(merge(name, parts, entries))];
      }
      // An empty or absent field becomes null, so an update clears it. The text "0" is kept and
      // becomes the number 0.
      const value = parts[name] || null;
      return [name, value && type !== 'TEXT' ? Number(value) : value];
    });
    // Without a date this gives NaN, which PlainTables replaces with its own time.
    const { xxx_last_update, xxx_deleted } = body;
    return {
      ...Object.fromEntries(values),
      xxx_last_update: Number(xxx_last_update),
      xxx_deleted: Number(xxx_deleted ?? 0),
    };
  }
}

/** Which documents an answer brings, if it comes whole. */
function readKeys(answer: string): unknown[] | undefined {
  try {
    const { documents } = JSON.parse(answer) as { documents: { api_id: unknown }[] };
    return documents.map(({ api_id }) => api_id);
  } catch {
    // Not an empty list: that would tell `noteSeen` that the reader was shown none of his
    // documents.
    return undefined;
  }
}
