/*
 * Checks which changed fields of a version that left are reported as unsent or as waiting, given
 * the back end's document, whether an answer came, and which fields no document named then and
 * now.
 */
import { field, relation } from '#lib/storage/database/testing/test-schema';
import { findUnsentFields } from './unsent-fields';

const fields = [field('name'), field('note')];

// The note was changed here from "a" to "b", and left.
it.each([
  { when: 'the back end shows it', web: { note: 'b' }, becomes: 'arrived' },
  { when: 'it names no note, and no answer came', web: {}, isLost: true, becomes: 'unsent' },
  { when: 'somebody has emptied it since', web: { note: null }, becomes: 'arrived' },
  { when: 'somebody has, where empty fields are left out', web: {}, becomes: 'arrived' },
  { when: 'there is no column', web: {}, then: ['note'], now: ['note'], becomes: 'waiting' },
  { when: 'there is one by now', web: { note: null }, then: ['note'], becomes: 'unsent' },
  { when: 'others have a note by now', web: {}, then: ['note'], becomes: 'unsent' },
  { when: 'the document is deleted', web: { xxx_deleted: 1 }, isLost: true, becomes: 'arrived' },
])('takes a note for $becomes when $when', ({ web, isLost, then = [], now = [], becomes }) => {
  const [before, sent] = ['a', 'b'].map((note) => ({ name: 'x', note }));
  // A case without a note leaves the key out of the document, which differs from a note of null.
  // Without isLost the version counts as answered.
  const version = { before, sent, web: { name: 'x', ...web }, isAnswered: !isLost };
  // A note that arrived is in neither list, so both must be empty.
  expect(findUnsentFields(fields, version, { then, now })).toEqual({
    unsent: becomes === 'unsent' ? ['note'] : [],
    waiting: becomes === 'waiting' ? ['note'] : [],
  });
});

it.each([
  { customer: null, unsent: ['customer'] },
  { customer: -1, unsent: [] },
])('sends a link again that no document named before, unless it says $customer', (web) => {
  // The whole case serves as the document; its extra entry "unsent" matches no field passed in.
  const version = { sent: { customer: 5 }, web, isAnswered: true };
  const link = relation('customer', 'customer');
  const unnamed = { then: ['customer'], now: [] };
  expect(findUnsentFields([link], version, unnamed).unsent).toEqual(web.unsent);
});
