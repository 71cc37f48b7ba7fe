/*
 * Checks on a small table with a key and a link which of their values prepareForUpload keeps,
 * empties or leaves out.
 */
import type { StoredDocument } from '#lib/documents/document-types';
import {
  createTable,
  field,
  loadMigrations,
  relation,
} from '#lib/storage/database/testing/test-schema';
import { PrepareDocumentService } from './prepare-document.service';

function prepare(row: object): object {
  loadMigrations(createTable('01', 'visit', field('api_id'), relation('client', 'customer')));
  const document = { xxx_id: 1, xxx_table: 'visit', ...row } as StoredDocument;
  return new PrepareDocumentService().prepareForUpload(document);
}

// A column of texts keeps the mark of a new document as a text.
it.each([-1, '-1', null])('sends a new document without the key %j', (api_id) => {
  // The column has to be absent; a null in it would fail too.
  expect(prepare({ api_id })).not.toHaveProperty('api_id');
});

// With -2 in both columns, client becomes null and client_localDB goes; -1 and 7 pass unchanged.
it('sends of a link what the back end can know', () => {
  const none = prepare({ api_id: 'a', client: -2, client_localDB: -2 });
  expect(none).toEqual({ xxx_id: 1, xxx_table: 'visit', api_id: 'a', client: null });
  expect(prepare({ client: -1, client_localDB: 7 })).toMatchObject({
    client: -1,
    client_localDB: 7,
  });
});
