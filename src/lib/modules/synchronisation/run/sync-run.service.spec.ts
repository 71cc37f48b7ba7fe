/*
 * Plays whole synchronisations between a device with an SQL database and a back end that the tests
 * control, then checks what each side holds and what was sent. Many tests give both sides the same
 * visit with `exchange`, change one side through `change` or the other through
 * `backEnd.tables.update`, and synchronise again. Times are in seconds and decide whose change of
 * a field is the later one, so the offsets from `now()` carry much of the meaning. `backEnd.play`
 * sets delays, faults or ready-made replies, and a call without arguments ends them. `takeSent`
 * empties the list of requests, so it shows what has left since the last look.
 */
import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { defer, firstValueFrom } from 'rxjs';
import {
  create,
  CUSTOMERS,
  events,
  openDatabase,
  read,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { Newcomer } from '#lib/config-management/model/state/newcomer';
import { Workplace } from '#lib/config-management/model/state/workplace';
import type { StoredDocument } from '#lib/documents/document-types';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { createTable, field } from '#lib/storage/database/testing/test-schema';
import { TIMERS } from '#lib/shared/timers';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import {
  synchronize,
  table,
  useSynchronisation,
} from '#lib/synchronisation/testing/test-synchronisation';
import { platform } from '#platform';
import { LogWriter } from '#variant/shared/log/log-writer';

const METERS = createTable(
  '03',
  'meter',
  field('api_id', 'INTEGER'),
  field('number', 'INTEGER'),
  field('place'),
);
const backEnd = useSynchronisation(CUSTOMERS, VISITS, METERS);
const TABLES = [table('visit'), table('customer')];
const success = { result: 'success', errorMessages: [] };

// Many tests provoke errors on purpose, which would otherwise fill the output.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});

const now = () => Math.round(Date.now() / 1000);

/** Changes a document as a form does. */
function change(document: StoredDocument, values: object): Promise<unknown> {
  const store = StaticServiceAccessor.getService('updateStoreService');
  // `values` is spread last, so a test that passes its own `xxx_last_update` overrides the present
  // time.
  const changed = { ...document, xxx_last_update: now(), ...values };
  return firstValueFrom(store.changeDocument(document, changed));
}

/** Makes a visit that both sides hold. Those that leave together may get their keys in any order. */
async function exchange(visit: object): Promise<void> {
  await create('visit', { ...visit });
  await synchronize(TABLES);
}

/**
 * Leaves out the GET requests and cuts off "/back-end/test/", which is 15 characters long:
 * "/back-end/test/visit/1" becomes "visit/1". A bare table name is thus the post of a new
 * document, and a key behind it the change of a known one.
 */
async function takeSent(): Promise<string[]> {
  const requests = await backEnd.takeRequests();
  return requests.filter(({ method }) => method !== 'GET').map(({ url }) => url.slice(15));
}

describe('a synchronisation', () => {
  it('brings a visit and its new customer to another device, then has nothing more to do', async () => {
    const customer = await create('customer', { name: 'Bakery' });
    await create('visit', { remark: 'Oven', client: -1, client_localDB: customer.xxx_id });
    expect(await synchronize(TABLES)).toMatchObject(success);
    // The customer leaves first although `TABLES` lists the visit first: the visit can carry
    // `client: 1` only once the customer has been given that key.
    expect(await takeSent()).toEqual(['customer', 'visit']);
    // The local link is back at -2, its value for no link, because the key has taken over.
    expect(await read('visit')).toMatchObject([{ api_id: 1, client: 1, client_localDB: -2 }]);

    // The first of these runs gets the device's own versions back from the back end, and the
    // second starts from what that run stored. Neither may take them for changes.
    for (const press of ['first', 'second']) {
      expect(await synchronize(TABLES), press).toMatchObject(success);
      expect(await takeSent(), press).toEqual([]);
    }
    // Another database stands for another device, which has to get everything from the back end.
    await openDatabase('other');
    expect(await synchronize(TABLES)).toMatchObject(success);
    const visit = { api_id: 1, remark: 'Oven', customer: { name: 'Bakery' } };
    expect(await read('visit')).toMatchObject([visit]);
  });

  it('waits while somebody has been let in whose database is not open yet', async () => {
    await create('customer', { name: 'Bakery' });
    const signIn = Workplace.of({});
    await firstValueFrom(signIn.follow(defer(async () => Newcomer.enter('bob'))));
    // Between `follow` and `settle` the open database isn't that of the person who was let in, so
    // nothing may leave it. Once settled, the same customer goes out.
    expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
    expect(await takeSent()).toEqual([]);
    Newcomer.settle(signIn);
    expect(await synchronize(TABLES)).toMatchObject(success);
    expect(await takeSent()).toEqual(['customer']);
  });

  it('brings a long number to another device with all its digits, and sends it once', async () => {
    const meters = [table('meter')];
    // This is 2^53 + 1, which a JavaScript number can't hold: it would turn into 9007199254740992.
    // The digits therefore have to travel and be compared as text.
    const meter = { number: '9007199254740993' };
    await create('meter', { ...meter });
    await synchronize(meters);
    expect(backEnd.tables.all('meter')).toMatchObject([meter]);
    await takeSent();
    // Checks the device that made the meter as well as a new one. A digit lost on either would
    // look like a change and cause a request.
    for (const device of ['project', 'other']) {
      await openDatabase(device);
      await synchronize(meters);
      expect(await read('meter'), device).toMatchObject([meter]);
      expect(await takeSent(), device).toEqual([]);
    }
  });

  it('keeps what the user types while a reply is on its way, and sends it the next time', async () => {
    const visit = await create('visit', { remark: 'a', xxx_last_update: now() });
    // Holds the reply back for 300 ms, which leaves time to change the visit after its request has
    // been seen.
    await backEnd.play({ method: 'POST', delay: 300 });
    const run = synchronize(TABLES);
    await vi.waitFor(async () => expect(await takeSent()).toEqual(['visit']));
    await change(visit, { remark: 'b' });
    expect(await run).toMatchObject(success);
    // The late reply brings the key but must not put the sent remark over the newer one. The back
    // end keeps "a" until the next run.
    expect(await read('visit')).toMatchObject([{ api_id: 1, remark: 'b' }]);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'a' }]);

    await backEnd.play();
    await synchronize(TABLES);
    expect(await takeSent()).toEqual(['visit/1']);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'b' }]);
    // The change was made within moments of the first version, yet its time ends up 31 seconds
    // after that one.
    expect(await read('visit')).toMatchObject([{ xxx_last_update: visit.xxx_last_update + 31 }]);
    await synchronize(TABLES);
    expect(await takeSent()).toEqual([]);
  });

  // The first visit goes from "a" to "b", which is sent, and back to "a" while the next run waits
  // for its downloads. As "a" equals a version that both sides once held, it could be mistaken for
  // no change at all; the last run has to send it nevertheless.
  it('sends what the user writes again as it was before, while the back end is asked', async () => {
    await exchange({ remark: 'a', code: '1' });
    await exchange({ remark: 'a', code: '2' });
    await synchronize(TABLES);
    const changeRemark = async (code: string, remark: string) =>
      change((await read('visit')).find((visit) => visit['code'] === code) as StoredDocument, {
        remark,
      });
    await changeRemark('1', 'b');
    await changeRemark('2', 'b');
    await synchronize(TABLES);
    // Gives the next run a change of its own to send, beside the visit that is changed while it
    // waits.
    await changeRemark('2', 'c');
    await backEnd.play({ method: 'GET', delay: 300 });
    await backEnd.takeRequests();
    const run = synchronize(TABLES);
    // One GET for each of the two tables has gone out, and their replies are still held back.
    await vi.waitFor(async () => expect(await backEnd.takeRequests()).toHaveLength(2));
    await changeRemark('1', 'a');
    await run;
    await backEnd.play();
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'a' }, { remark: 'c' }]);
  });

  it.each([{ lostReply: 'whole' as const }, { lateStatus: 500 }, { lostRequest: true }])(
    'stores a document once when its post meets %j',
    async (fault) => {
      const customer = await create('customer', { name: 'Bakery' });
      await create('visit', { remark: 'Oven', client: -1, client_localDB: customer.xxx_id });
      // The customer is posted first, so the single fault meets the customer and not the visit.
      await backEnd.play({ method: 'POST', times: 1, ...fault });
      expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
      // It is known at once whether the document has arrived, before others change it.
      const stored = backEnd.tables.all('customer').map(({ api_id }) => api_id);
      // Whether the customer got through depends on the fault, so the expected key is taken from
      // the back end: its key where it was stored, -1 where it wasn't.
      expect(await read('customer')).toMatchObject([{ api_id: stored[0] ?? -1 }]);
      expect(await synchronize(TABLES)).toMatchObject(success);
      expect(backEnd.tables.all('customer')).toMatchObject([{ api_id: 1, name: 'Bakery' }]);
      expect(backEnd.tables.all('visit')).toMatchObject([{ api_id: 1, client: 1 }]);
      expect(await read('visit')).toMatchObject([{ api_id: 1, customer: { name: 'Bakery' } }]);
    },
  );

  it('stores a document once whose answer was lost and that others have changed since', async () => {
    // An empty list of pauses keeps the run from looking for the lost answer by itself, so the key
    // is still unknown when both sides change the visit.
    vi.spyOn(TIMERS.beforeLostAnswers, Symbol.iterator).mockReturnValue([].values());
    const visit = await create('visit', { remark: 'a', code: '1', xxx_last_update: now() });
    await backEnd.play({ method: 'POST', times: 1, lostReply: 'whole' });
    expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
    // The remark changes there at +40 and the code here at +80, so neither side still holds the
    // version that was posted. The device has to recognise its own visit all the same, or there
    // would be two.
    backEnd.tables.update('visit', 1, { remark: 'there', xxx_last_update: now() + 40 });
    await change(visit, { code: 'here', xxx_last_update: now() + 80 });
    expect(await synchronize(TABLES)).toMatchObject(success);
    expect(await synchronize(TABLES)).toMatchObject(success);
    const merged = [{ api_id: 1, remark: 'there', code: 'here' }];
    expect(await read('visit')).toMatchObject(merged);
    expect(backEnd.tables.all('visit')).toMatchObject(merged);
  });

  it('stores a document once whose answer was lost and that both sides have deleted since', async () => {
    vi.spyOn(TIMERS.beforeLostAnswers, Symbol.iterator).mockReturnValue([].values());
    const visit = await create('visit', { remark: 'a', xxx_last_update: now() });
    await backEnd.play({ method: 'POST', times: 1, lostReply: 'whole' });
    await synchronize(TABLES);
    // Both sides mark the visit as deleted while the device doesn't know its key. It must still
    // find key 1 and not post the visit anew.
    backEnd.tables.update('visit', 1, { xxx_deleted: 1 });
    await change(visit, { xxx_deleted: 1, xxx_last_update: now() + 80 });
    for (const press of ['first', 'second']) {
      expect(await synchronize(TABLES)).toMatchObject(success);
      expect(await read('visit'), press).toMatchObject([{ api_id: 1, xxx_deleted: 1 }]);
    }
    expect(backEnd.tables.all('visit')).toMatchObject([{ api_id: 1, xxx_deleted: 1 }]);
  });

  it('sends a document again that left before the one it relates to had a key', async () => {
    const customer = await create('customer', { name: 'Bakery' });
    await create('visit', { client: -1, client_localDB: customer.xxx_id });
    // Without the customer's table in the run, the customer gets no key, and the visit leaves with
    // an empty link.
    await synchronize([table('visit')]);
    expect(backEnd.tables.all('visit')).toMatchObject([{ client: -1 }]);
    // Two runs, because the customer's key and the visit's link need not go out in the same one.
    await synchronize(TABLES);
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ client: 1 }]);
  });

  it('sends a link that was saved when the related document had just got its key', async () => {
    const customer = await create('customer', { name: 'Bakery' });
    await synchronize(TABLES);
    // `customer` is the version from before the run, as a form that was open all the while would
    // hold it. The link is therefore saved without a key although the customer has key 1 by now.
    await create('visit', { client: -1, client_localDB: customer.xxx_id });
    // The customer's table isn't part of this run, so the key has to come from the row on the
    // device.
    await synchronize([table('visit')]);
    expect(backEnd.tables.all('visit')).toMatchObject([{ client: 1 }]);
    expect(await read('visit')).toMatchObject([{ client: 1, client_localDB: -2 }]);
  });

  it('leaves a document alone that is not complete yet', async () => {
    const store = StaticServiceAccessor.getService('updateStoreService');
    // The row is stored at once, but it counts as a document to be sent only after the ordinary
    // change below.
    const { document } = await firstValueFrom(store.createUnfinishedDocument('visit', {}));
    await synchronize(TABLES);
    expect(await takeSent()).toEqual([]);
    await change(document as StoredDocument, { remark: 'done' });
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'done' }]);
  });

  // The first visit has its remark changed there at -100 and its code here at -150: these are
  // different fields, so both stay although one is older. Both sides change the remark of the
  // second, where "here" at -50 beats "there" at -100, while its code "2" from the back end stays.
  it('keeps what each side changed of a document, and of one field the later change', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    backEnd.tables.update('visit', 1, { remark: 'there', xxx_last_update: now() - 100 });
    backEnd.tables.update('visit', 2, { remark: 'there', code: '2', xxx_last_update: now() - 100 });
    const [first, second] = await read('visit');
    await change(first, { code: 'here', xxx_last_update: now() - 150 });
    await change(second, { remark: 'here', xxx_last_update: now() - 50 });
    await synchronize(TABLES);
    const documents = [
      { remark: 'there', code: 'here' },
      { remark: 'here', code: '2' },
    ];
    expect(await read('visit')).toMatchObject(documents);
    expect(backEnd.tables.all('visit')).toMatchObject(documents);
    // The merge must be settled within one run, so the next has nothing to send.
    await takeSent();
    await synchronize(TABLES);
    expect(await takeSent()).toEqual([]);
  });

  it('keeps the last digit that others have changed of a long number', async () => {
    const meters = [table('meter')];
    await create('meter', { number: '9007199254740993', xxx_last_update: now() - 500 });
    await synchronize(meters);
    await synchronize(meters);
    const [meter] = await read('meter');
    await change(meter, { place: 'cellar', xxx_last_update: now() - 50 });
    // Differs from the stored number in its last digit only. As a JavaScript number it would be
    // rounded to 9007199254741000. The device's version is the later one, at -50 against -100, but
    // it changed just the place, so its old number must not win.
    const number = '9007199254740999';
    backEnd.tables.update('meter', 1, { number, xxx_last_update: now() - 100 });
    await synchronize(meters);
    expect(backEnd.tables.all('meter')).toMatchObject([{ number, place: 'cellar' }]);
  });

  it('keeps a line that was added to others, which have left', async () => {
    await exchange({ remark: 'a\nb', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'a\nb\nc', xxx_last_update: now() - 400 });
    // This version is later than the added line, but it changed only the code.
    backEnd.tables.update('visit', 1, { code: 'there', xxx_last_update: now() + 50 });
    await synchronize(TABLES);
    const [document] = backEnd.tables.all('visit');
    // The back end holds its line breaks as \r\n and the device as \n. Compared character by
    // character, the remark would seem changed on both sides, and the later version without the
    // third line would win.
    expect(document).toMatchObject({ remark: 'a\r\nb\r\nc', code: 'there' });
    await openDatabase('other');
    await synchronize(TABLES);
    expect(await read('visit')).toMatchObject([{ remark: 'a\nb\nc' }]);
  });

  it('sends nothing of a document that was saved as it was', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await takeSent();
    await change(visit, { remark: 'b' });
    // The second save starts from "b" and puts "a" back, so the two together change nothing.
    await change({ ...visit, remark: 'b' }, { remark: 'a' });
    await synchronize(TABLES);
    await change(visit, { code: '2' });
    await synchronize(TABLES);
    // The list covers both runs: the single request belongs to the new code, none to the remark
    // that went to and fro.
    expect(await takeSent()).toEqual(['visit/1']);
  });

  it('gives in to a back end that keeps a field as it was', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    await synchronize(TABLES);
    await takeSent();
    // Apart from its time, this is the version from before the change: the back end has taken
    // "here" and returned to "a". In the tests where a colleague overwrites the visit, another
    // field differs as well. Here the device has to accept the old value, or it would send its own
    // again and again.
    backEnd.tables.update('visit', 1, { remark: 'a', xxx_last_update: now() });
    await synchronize(TABLES);
    expect(await read('visit')).toMatchObject([{ remark: 'a', code: '1' }]);
    await synchronize(TABLES);
    expect(await takeSent()).toEqual([]);
  });

  it('keeps what was typed into a field of which the back end had stored less', async () => {
    await exchange({ remark: 'a' });
    await synchronize(TABLES);
    const [visit] = await read('visit');
    await change(visit, { remark: 'abc' });
    await synchronize(TABLES);
    // The reply shows "ab" where "abc" was sent, as from a back end that shortens what it stores.
    // Only this one reply is altered; the table itself still holds "abc".
    const documents = backEnd.tables.all('visit').map((stored) => ({ ...stored, remark: 'ab' }));
    const text = JSON.stringify({ documents });
    await backEnd.play({ method: 'GET', path: '/back-end/test/visit', text, times: 1 });
    // Typed after the shortened value was stored, so it is a change of the user's own and must win
    // over "ab".
    await change((await read('visit'))[0], { remark: 'abcd' });
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'abcd' }]);
  });

  it.each([
    { what: 'two versions that were sent at the same time', runs: 1 },
    { what: 'them, too, when the first one was seen there meanwhile', runs: 2 },
  ])('merges $what', async ({ runs }) => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here', xxx_last_update: now() - 50 });
    // After one run the device has sent its remark; after two it has also seen it arrive at the
    // back end. The result has to be the same.
    for (let run = 0; run < runs; run++) {
      await synchronize(TABLES);
    }
    // Somebody had fetched the visit before, and puts another version in the place of that one.
    const other = { remark: 'a', code: '2', xxx_last_update: now() };
    // The other version carries the old remark "a" beside its new code. That "a" isn't a change
    // that somebody made, so it must not undo "here" even though its time is later.
    backEnd.tables.update('visit', 1, other);
    await synchronize(TABLES);
    const merged = [{ remark: 'here', code: '2' }];
    expect(await read('visit')).toMatchObject(merged);
    expect(backEnd.tables.all('visit')).toMatchObject(merged);
  });

  it('notices by its end that somebody has replaced a change without knowing it', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    await backEnd.play({ method: 'GET', delay: 300 });
    const run = synchronize(TABLES);
    // Waits until the change has arrived and replaces it while the run is still going on. The
    // delayed GET requests keep the run open long enough.
    await vi.waitFor(() => expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'here' }]));
    backEnd.tables.update('visit', 1, { remark: 'a', code: '2', xxx_last_update: now() + 2 });
    await run;
    // Where it was changed once more, nobody could tell any more.
    backEnd.tables.update('visit', 1, { code: '3', xxx_last_update: now() + 5000 });
    await synchronize(TABLES);
    // The last version has the old remark and code "3". That "here" was overwritten had to be
    // remembered from the run before.
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'here', code: '3' }]);
  });

  it('keeps a new link beside what others have changed', async () => {
    await exchange({ remark: 'a', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    const customer = await create('customer', { name: 'Bakery' });
    await change(visit, { client: -1, client_localDB: customer.xxx_id });
    // The whole version there is later than the new link, but it says nothing about the link, so
    // the remark comes from there and the link from here.
    backEnd.tables.update('visit', 1, { remark: 'there', xxx_last_update: now() + 100 });
    for (const press of ['first', 'second']) {
      await synchronize(TABLES);
      expect(backEnd.tables.all('visit'), press).toMatchObject([{ remark: 'there', client: 1 }]);
    }
  });

  it('takes a link away for everybody that the user has emptied', async () => {
    backEnd.tables.insert('customer', { name: 'Bakery' });
    await exchange({ remark: 'a', client: 1, xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    // -1 with -2 means that there is no link. With the local id of a row in place of -2, the same
    // -1 would mean a link that waits for its key.
    await change(visit, { client: -1, client_localDB: -2 });
    for (const press of ['first', 'second']) {
      await synchronize(TABLES);
      // The second run makes sure that the emptied link doesn't come back from an older version.
      expect(backEnd.tables.all('visit'), press).toMatchObject([{ client: -1 }]);
      expect(await read('visit'), press).toMatchObject([{ client: -1, client_localDB: -2 }]);
    }
  });

  it('sends a record that was refused once, though a colleague has filed one that reads alike', async () => {
    await create('visit', { remark: 'a', xxx_last_update: now() });
    // After a 500 the device can't tell whether the visit was stored, so it has to compare it with
    // what the back end shows next.
    await backEnd.play({ method: 'POST', times: 1, status: 500 });
    expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
    // Reads the same as the refused visit, but its time is 20 seconds later. Taking it for the
    // device's own would lose one of the two records.
    backEnd.tables.insert('visit', { remark: 'a', xxx_last_update: now() + 20 });
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'a' }, { remark: 'a' }]);
    // The device's visit comes second at the back end and gets key 2; the colleague's, with key 1,
    // is downloaded as a row of its own.
    expect(await read('visit')).toMatchObject([{ api_id: 2 }, { api_id: 1 }]);
  });

  it('sends it though that was in the same moment, once it has seen that the back end keeps times', async () => {
    // By this exchange the device learns that the back end returns times as they were sent. Only
    // then does a different time prove that a similar record is somebody else's.
    await exchange({ remark: 'earlier', xxx_last_update: now() - 500 });
    await synchronize(TABLES);
    // What an expression makes has no time.
    await create('visit', { remark: 'a', xxx_last_update: 0 });
    await backEnd.play({ method: 'POST', times: 1, status: 500 });
    expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
    backEnd.tables.insert('visit', { remark: 'a', xxx_last_update: now() + 2 });
    await synchronize(TABLES);
    const remarks = backEnd.tables.all('visit').map(({ remark }) => remark);
    expect(remarks).toEqual(['earlier', 'a', 'a']);
    // The visit was made with the time 0, so it must have been given a current one before it was
    // sent.
    expect(backEnd.tables.all('visit')[2].xxx_last_update).toBeGreaterThan(now() - 50);
  });

  it('keeps a link that was late and whose request was refused as older', async () => {
    const customer = await create('customer', { name: 'Bakery' });
    const link = { client: -1, client_localDB: customer.xxx_id };
    await create('visit', { remark: 'a', ...link, xxx_last_update: now() - 500 });
    // Two separate runs lead to the state in question: the visit is stored there with `client:
    // -1`, and the customer has its key only afterwards.
    await synchronize([table('visit')]);
    await synchronize([table('customer')]);
    // While the visit is on its way with its link, the office changes it.
    await backEnd.play({ method: 'POST', delay: 300 });
    const run = synchronize(TABLES);
    await vi.waitFor(async () => expect(await takeSent()).toEqual(['visit/1']));
    backEnd.tables.update('visit', 1, { remark: 'there', xxx_last_update: now() });
    // The request came too late for the changed version, which is no error of the run. The link is
    // still missing there, and the next run has to send it once more.
    expect(await run).toMatchObject(success);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'there', client: -1 }]);
    await backEnd.play();
    await synchronize(TABLES);
    expect(await read('visit')).toMatchObject([{ remark: 'there', client: 1 }]);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'there', client: 1 }]);
  });

  it('deletes what is deleted there, and gives back what was only deleted here', async () => {
    await exchange({ remark: 'a', xxx_last_update: now() });
    await exchange({ remark: 'b', xxx_last_update: now() });
    backEnd.tables.update('visit', 1, { xxx_deleted: 1 });
    // Takes the second visit only, as the first has been deleted at the back end.
    const [, second] = await read('visit');
    await change(second, { xxx_deleted: 1 });
    for (const press of ['first', 'second']) {
      await synchronize(TABLES);
      const deleted = (await read('visit')).map(({ xxx_deleted }) => xxx_deleted);
      // A deletion at the back end is taken over, while one on the device alone is undone. The
      // second run shows that neither visit flips back.
      expect(deleted, press).toEqual([1, 0]);
    }
    expect(backEnd.tables.all('visit')).toMatchObject([{ xxx_deleted: 1 }, { xxx_deleted: 0 }]);
  });

  it.each([
    ['the user deleted the document', 'a', (visit) => change(visit, { xxx_deleted: 1 })],
    [
      'others changed the document',
      'there',
      () => backEnd.tables.update('visit', 1, { remark: 'there' }),
    ],
  ] satisfies [string, string, (visit: StoredDocument) => unknown][])(
    'keeps a link that the back end could not know when %s',
    async (_, remark, interfere) => {
      const customer = await create('customer', { name: 'Bakery' });
      const link = { client: -1, client_localDB: customer.xxx_id };
      await create('visit', { remark: 'a', ...link, xxx_last_update: now() - 500 });
      await synchronize([table('visit')]);
      await synchronize([table('customer')]);
      const [visit] = await read('visit');
      // Either case gives the device a reason to take the version of the back end, whose `client:
      // -1` knows nothing of the customer. The link exists on this device alone and would be lost
      // with it. The user's deletion is undone as well, hence the 0 below.
      await interfere(visit);
      await synchronize(TABLES);
      await synchronize(TABLES);
      expect(await read('visit')).toMatchObject([{ remark, client: 1, xxx_deleted: 0 }]);
      expect(backEnd.tables.all('visit')).toMatchObject([{ remark, client: 1 }]);
    },
  );

  it('waits for a link that another device has yet to send, and takes none away', async () => {
    backEnd.tables.insert('customer', { name: 'Bakery' });
    backEnd.tables.insert('customer', { name: 'Mill' });
    backEnd.tables.insert('visit', { remark: 'a', client: 1, xxx_last_update: now() - 500 });
    await synchronize(TABLES);
    // A bare -1 doesn't tell whether somebody emptied the link or another device has yet to send
    // the key. This device must neither put its old 1 back nor treat the -1 as an answer.
    backEnd.tables.update('visit', 1, { client: -1, xxx_last_update: now() - 400 });
    for (const press of ['first', 'second']) {
      await synchronize(TABLES);
      expect(backEnd.tables.all('visit'), press).toMatchObject([{ client: -1 }]);
    }
    backEnd.tables.update('visit', 1, { client: 2, xxx_last_update: now() - 300 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'b' });
    await synchronize(TABLES);
    // The later change here touched the remark alone, so the link 2 from the back end stays, and
    // the 1 that this device once held is gone.
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'b', client: 2 }]);
    expect(await read('visit')).toMatchObject([{ remark: 'b', client: 2 }]);
  });

  it('leaves alone what a form has not completed', async () => {
    const store = StaticServiceAccessor.getService('updateStoreService');
    await firstValueFrom(store.createUnfinishedDocument('visit', { remark: 'a' }));
    // This finished visit shows that the run did send, and that it passed over the unfinished one.
    await create('visit', { remark: 'b' });
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'b' }]);
  });

  it.each([true, false])('deletes what is missing there when it is set: %j', async (isSet) => {
    await create('visit', { remark: 'a' });
    const tables = [table('visit', { deleteMissingElements: isSet })];
    await synchronize(tables);
    // Removes the row itself, whereas a deletion elsewhere sets `xxx_deleted`. The device can
    // notice it just by the absence of the visit from the reply.
    backEnd.tables.remove('visit', 1);
    await synchronize(tables);
    expect(await read('visit')).toMatchObject([{ xxx_deleted: Number(isSet) }]);
  });

  it('keeps an unsent change of a document that a reply leaves out, and merges it later', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    const tables = [table('visit', { deleteMissingElements: true })];
    // With `deleteMissingElements`, an empty reply would mark the visit as deleted. Its unsent
    // remark has to keep it alive until the back end shows it again.
    await backEnd.play({ method: 'GET', text: JSON.stringify({ documents: [] }) });
    expect(await synchronize(tables)).toMatchObject(success);
    await backEnd.play();
    backEnd.tables.update('visit', 1, { code: '2', xxx_last_update: now() + 50 });
    await synchronize(tables);
    const merged = [{ remark: 'here', code: '2', xxx_deleted: 0 }];
    expect(await read('visit')).toMatchObject(merged);
    expect(backEnd.tables.all('visit')).toMatchObject(merged);
  });

  it('sends of a document that is not shown what has changed, and all where nobody knows it', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    await exchange({ remark: 'b', code: '3', xxx_last_update: now() - 500 });
    backEnd.tables.update('visit', 1, { code: '2', xxx_last_update: now() - 50 });
    backEnd.tables.remove('visit', 2);
    for (const visit of await read('visit')) {
      await change(visit, { remark: 'here', xxx_last_update: now() - 100 });
    }
    // The reply shows no documents and asks for fields. The first visit exists there, so only its
    // remark may go out: the code "1" of the device would overwrite the newer "2". The second was
    // removed there, so it needs all its fields, or its code "3" would be missing.
    const text = JSON.stringify({ documents: [], asksForFields: true });
    await backEnd.play({ method: 'GET', text });
    expect(await synchronize(TABLES)).toMatchObject(success);
    const visits = [
      { api_id: 1, remark: 'here', code: '2' },
      { api_id: 2, remark: 'here', code: '3' },
    ];
    expect(backEnd.tables.all('visit')).toMatchObject(visits);
    await backEnd.play();
    await takeSent();
    await synchronize(TABLES);
    expect(await read('visit')).toMatchObject(visits);
    expect(await takeSent()).toEqual([]);
  });

  it('sends again what has changed of a document that was never shown', async () => {
    const hide = { method: 'GET', text: JSON.stringify({ documents: [], asksForFields: true }) };
    // The back end hides the visit from the very start, so the device never gets to compare its
    // own copy with a downloaded one.
    await backEnd.play(hide);
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    // The first post of the change fails, so the second run has to know by itself what is still to
    // be sent.
    await backEnd.play(hide, { method: 'POST', status: 500, times: 1 });
    await synchronize(TABLES);
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'here', code: '1' }]);
  });

  it('sends a change of a document that is not shown though its version is dated later', async () => {
    // The version is dated 20 seconds ahead, so the change below, made at the present time, seems
    // older than what it changes. It has to be sent all the same.
    await exchange({ remark: 'a', xxx_last_update: now() + 20 });
    await synchronize(TABLES);
    await change((await read('visit'))[0], { remark: 'b' });
    const text = '{"documents":[],"asksForFields":true}';
    await backEnd.play({ method: 'GET', path: '/back-end/test/visit', text });
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'b' }]);
  });

  it('names in the log of the device what somebody else wrote into the same field', async () => {
    await exchange({ remark: 'a', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    backEnd.tables.update('visit', 1, { remark: 'there', xxx_last_update: now() - 50 });
    const log = vi.spyOn(LogWriter, 'writeLocalLog').mockReturnValue();
    await synchronize(TABLES);
    // The device's remark is the later one and wins. What it replaced is kept in the log, with the
    // document's key and no other field.
    expect(log.mock.calls).toEqual([['Synchro', 'Replaced in visit 1: {"remark":"there"}']]);
  });

  it('keeps what has left and was replaced, though a reply leaves the document out meanwhile', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    const tables = [table('visit', { deleteMissingElements: true })];
    await synchronize(tables);
    // Somebody else had read the document before.
    backEnd.tables.update('visit', 1, { remark: 'a', code: '2', xxx_last_update: now() + 2 });
    await backEnd.play({ method: 'GET', text: JSON.stringify({ documents: [] }) });
    await synchronize(tables);
    // The change has left the device, so nothing unsent protects the visit and the empty reply
    // marks it as deleted. What was sent must be remembered through this, so that the visit can
    // return with "here".
    expect(await read('visit')).toMatchObject([{ xxx_deleted: 1 }]);
    await backEnd.play();
    await synchronize(tables);
    const merged = [{ remark: 'here', code: '2', xxx_deleted: 0 }];
    expect(await read('visit')).toMatchObject(merged);
    expect(backEnd.tables.all('visit')).toMatchObject(merged);
  });

  it('keeps a change that came too late, however often others have changed the document since', async () => {
    await exchange({ remark: 'a', code: '1', xxx_last_update: now() - 500 });
    const [visit] = await read('visit');
    await change(visit, { remark: 'here' });
    await backEnd.play({ method: 'POST', delay: 300 });
    const run = synchronize(TABLES);
    await vi.waitFor(async () => expect(await takeSent()).toContain('visit/1'));
    // The post is still held back when this later version takes its place, so it arrives too late
    // to be stored.
    backEnd.tables.update('visit', 1, { code: '2', xxx_last_update: now() + 50 });
    await run;
    // One more change, far later than the first, must not make the device forget that its remark
    // never got through.
    backEnd.tables.update('visit', 1, { code: '3', xxx_last_update: now() + 5000 });
    await backEnd.play();
    await synchronize(TABLES);
    const merged = [{ remark: 'here', code: '3' }];
    expect(await read('visit')).toMatchObject(merged);
    expect(backEnd.tables.all('visit')).toMatchObject(merged);
  });

  it('says "error" when no table came, and "success" when one did', async () => {
    await create('visit', { remark: 'a' });
    // Only the customer's table fails, and the visit goes out regardless.
    await backEnd.play({ path: '/back-end/test/customer', status: 500 });
    expect(await synchronize(TABLES)).toMatchObject(success);
    expect(backEnd.tables.all('visit')).toHaveLength(1);
    await backEnd.play({ lostRequest: true });
    expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
    // A download that fails leaves the rows on the device as they were.
    expect(await read('visit')).toMatchObject([{ xxx_deleted: 0 }]);
  });

  it.each([
    { status: 400, isHoldingUp: false },
    { status: 401, isHoldingUp: true },
    { status: 500, isHoldingUp: true },
  ])('holds up other documents after the answer $status: $isHoldingUp', async (answer) => {
    // Without pauses before lost answers, the run doesn't try to clear up the failed post by
    // itself.
    vi.spyOn(TIMERS.beforeLostAnswers, Symbol.iterator).mockReturnValue([].values());
    const { status, isHoldingUp } = answer;
    const remarks = Array.from({ length: 20 }, (_, index) => `Remark ${index}`);
    for (const remark of remarks) {
      await create('visit', { remark, code: 'A' });
    }
    await backEnd.play({ method: 'POST', times: 1, status });
    const { result, errorMessages } = await synchronize(TABLES);
    expect(result).toBe('error');
    // A 400 concerns the one document, so the other 19 still arrive. A 401 or 500 would probably
    // meet the others too, so the run stops sending; fewer than 10 leaves room for posts that were
    // already under way.
    expect(backEnd.tables.all('visit').length < 10).toBe(isHoldingUp);
    if (!isHoldingUp) {
      const refused = (await read('visit')).filter(({ api_id }) => api_id === -1);
      const [{ xxx_id, remark }] = refused;
      expect(refused).toHaveLength(1);
      // The user is told the contents, such as "Remark 3, A", whereas the report below names the
      // table and the local id without any contents.
      expect(errorMessages).toEqual([`The back end refuses "${remark}, A" (400)`]);
      const { errors } = TestBed.inject(SyncReportService).getDistantLogReport();
      expect(String(errors.global)).toBe(`Error: The back end refuses visit ${xxx_id} (400)`);
    }
  });

  it('touches no table whose documents come without their key', async () => {
    await create('visit', { remark: 'a' });
    // The only document has an `id` but no `api_id`, so the whole table is given up: "a" isn't
    // sent, and nothing is stored.
    const documents = [{ id: 1, remark: 'b' }];
    await backEnd.play({ method: 'GET', text: JSON.stringify({ documents }) });
    expect(await synchronize([table('visit')])).toMatchObject({ result: 'error' });
    expect(await read('visit')).toMatchObject([{ remark: 'a' }]);
    expect(await takeSent()).toEqual([]);
  });

  it('fails when the device can read none of its tables', async () => {
    const database = await platform.databases.open('project');
    // One readable table is enough for a success, as with the downloads; the run fails when none
    // is left.
    await database.run('DROP TABLE visit');
    expect(await synchronize(TABLES)).toMatchObject(success);
    await database.run('DROP TABLE customer');
    expect(await synchronize(TABLES)).toMatchObject({ result: 'error' });
  });

  it('leaves out one document without its key, and takes none for missing', async () => {
    const tables = [table('visit', { deleteMissingElements: true })];
    await exchange({ remark: 'a' });
    await create('visit', { remark: 'new' });
    // One document of three can be used. The other two are dropped, but the table goes on, unlike
    // a table in which no document has its key.
    const documents = [{ id: 1, remark: 'b' }, { api_id: 7, remark: 'c' }, null];
    await backEnd.play({ method: 'GET', text: JSON.stringify({ documents }) });
    expect(await synchronize(tables)).toMatchObject(success);
    const remarks = (await read('visit')).map(({ remark, xxx_deleted }) => [remark, xxx_deleted]);
    // Key 1 isn't among the usable documents, yet "a" stays undeleted: a list with gaps proves
    // nothing about what is missing.
    expect(remarks).toEqual([
      ['a', 0],
      ['new', 0],
      ['c', 0],
    ]);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'a' }, { remark: 'new' }]);
    const { errors } = TestBed.inject(SyncReportService).getDistantLogReport();
    expect(String(errors.download)).toContain('documents without their key (api_id)');
  });

  it.each([
    { key: '7', api_id: 7 },
    { key: '1234567890123456789', api_id: '1234567890123456789' },
  ])('knows a document again whose key the back end gives as "$key"', async ({ key, api_id }) => {
    const documents = [{ api_id: key, remark: 'a', xxx_last_update: now() }];
    await backEnd.play({ method: 'GET', text: JSON.stringify({ documents }) });
    await synchronize([table('visit')]);
    // The second run has to find the row of the first by its key. Were the text and the stored key
    // compared as they are, the visit would be stored twice.
    await synchronize([table('visit')]);
    expect(await read('visit')).toMatchObject([{ api_id, remark: 'a' }]);
  });

  it('ends when another database is opened, and leaves that one alone', async () => {
    await create('visit', { remark: 'a' });
    await backEnd.play({ method: 'POST', delay: 1000 });
    const run = synchronize(TABLES);
    await vi.waitFor(async () => expect(await takeSent()).toEqual(['visit']));
    // The post is still waiting for its reply when the database changes, so the run may not write
    // its results into the new one.
    await openDatabase('other');
    expect(await run).toMatchObject({ result: 'error' });
    expect(await read('visit')).toEqual([]);
    await openDatabase();
    // The key belongs to the first database and must be there after all, or the next run would
    // have to find out what became of the visit.
    expect(await read('visit')).toMatchObject([{ api_id: 1 }]);
  });

  it('stores a key later that the database refused', async () => {
    await create('visit', { remark: 'a' });
    const database = await platform.databases.open('project');
    // Lets the visit be posted but refuses its key on the device, so the back end has a row that
    // the device still takes for new.
    await database.run(`CREATE TRIGGER refuse BEFORE UPDATE OF api_id ON visit
      BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
    expect(await synchronize(TABLES)).toMatchObject({ errorMessages: ['disk full'] });
    await database.run('DROP TRIGGER refuse');
    // Changes the remark as well, so the visit there no longer reads like the one on the device.
    backEnd.tables.update('visit', 1, { remark: 'b' });
    expect(await synchronize(TABLES)).toMatchObject(success);
    // Covers both runs: the visit was posted once, and the second run found its key without
    // another post.
    expect(await takeSent()).toEqual(['visit']);
    expect(await read('visit')).toMatchObject([{ api_id: 1, remark: 'b' }]);
  });

  it('tells the page how far it is, and refuses a second run that it does not notice', async () => {
    const isPageChecked = new Set<boolean>();
    const { dynamicEvents } = TestBed.inject(TransferService);
    // Records for each event whether it came inside Angular's zone, where it leads to change
    // detection. A single `true` at the end means that none came from outside.
    dynamicEvents.subscribe(() => isPageChecked.add(NgZone.isInAngularZone()));
    const run = synchronize(TABLES, { id: 'sync' });
    // The second call is rejected at once, and the first run goes on to its success.
    await expect(synchronize(TABLES)).rejects.toThrow('Cannot launch 2 sync in parallel');
    expect(await run).toMatchObject(success);
    const updates = events.map(({ data }) => data);
    expect(updates).toEqual(
      [1, 20, 24, 25, 45, 60, 70, 80, 82, 100].map((globalProgress) => ({
        synchroState: { globalProgress },
        actionId: 'sync',
      })),
    );
    expect([...isPageChecked]).toEqual([true]);
    // An empty list of tables has nothing that could fail and counts as a success.
    expect(await synchronize([])).toMatchObject(success);
  });

  it('moves on with the documents that have left, when that takes long', async () => {
    for (let index = 0; index < 24; index++) {
      await create('visit', { remark: `Remark ${index}` });
    }
    await backEnd.play({ method: 'POST', delay: 400 });
    await synchronize(TABLES);
    const progress = events.flatMap(({ data }) =>
      data && 'synchroState' in data ? data.synchroState.globalProgress : [],
    );
    // 25 and 45 are neighbouring steps in the run without documents. With 24 slow posts, values in
    // between have to appear.
    expect(progress).toContainEqual(expect.toSatisfy((each) => each > 25 && each < 45));
    // The sorted copy equals the original only if the progress never falls back.
    expect(progress.toSorted((one, other) => one - other)).toEqual(progress);
  });

  it.each([
    [[{ name: 'visit' }], {}, 'No pull url defined for table visit'],
    [TABLES, { password: 'nobody' }, 'The credentials cannot be evaluated: nobody'],
    [
      [table('visit', { postSuffix: 'nobody', postSuffixEvaluate: true })],
      {},
      'The address suffix "nobody" cannot be evaluated',
    ],
    [
      [table('visit', { pullSuffix: 'document.title', pullSuffixEvaluate: true })],
      {},
      'The address suffix "document.title" cannot be evaluated',
    ],
  ])('sends nothing when it does not know where or for whom', async (tables, values, message) => {
    await create('visit', { remark: 'a' });
    const report = await synchronize(tables, values);
    expect(report).toMatchObject({ result: 'error', errorMessages: [message] });
    // Not even a GET has gone out, so the suffix for posts, too, is checked before the first
    // download.
    expect(await backEnd.takeRequests()).toEqual([]);
  });
});
