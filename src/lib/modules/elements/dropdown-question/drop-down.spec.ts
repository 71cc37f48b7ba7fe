/*
 * Runs drop-downs in rendered forms over a real schema of customers, sites and rooms, and compares
 * the texts of the lists with the values of the form. Each test first creates its rows, then shows
 * the form and lets the lists arrive, then chooses, types or sends an event. The local keys count
 * up from 1 in the order of creation, so the numbers in the documents depend on that order. The
 * form is not returned by the page but caught from the event that announces it.
 */
import { TestBed } from '@angular/core/testing';
import type { FormGroup } from '@angular/forms';
import { firstValueFrom } from 'rxjs';
import type { EntryData } from '#lib/config-forms/definitions/context';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import {
  createTable,
  field,
  loadMigrations,
  relation,
} from '#lib/storage/database/testing/test-schema';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { useTestPlatform } from '../../../../platform/testing/test-platform';

const piece = (name: string, object: object) => ({ class: name, object });
/**
 * With LocalKey the value of an item is the xxx_id of its row, so the expected values are places
 * in the order of creation.
 */
const customers = { database: 'customer', labelField: 'name', valueFieldType: 'LocalKey' };
const sites = { ...customers, database: 'site' };
/**
 * With null as the source the key is left out altogether, which makes a list of fixed items. The
 * extra values come last and may replace what stands before them.
 */
const dropDown = (key: string, databaseOptions: object | null, values: object = {}) =>
  piece('DropdownQuestion', {
    id: `${key}-id`,
    key,
    label: key,
    ...(databaseOptions && { databaseOptions: piece('DDDatabaseConfig', databaseOptions) }),
    ...values,
  });
const options = (...values: unknown[]) => ({
  options: values.map((value) => piece('DDStaticOption', { display: `item ${value}`, value })),
});
const parent = dropDown('client_localDB', customers, { transferValueDynamically: true });
/**
 * The owner here is the name of the relation. Without cascadeUseRelation the column owner_localDB
 * has to be named instead.
 */
const child = dropDown('site_localDB', sites, {
  parent: 'client_localDB',
  parentRefField: 'owner',
  cascadeUseRelation: true,
});

describe('a drop-down', () => {
  const page = useTestPage();
  useTestPlatform();
  let form: FormGroup;

  beforeEach(async () => {
    vi.spyOn(console, 'log').mockReturnValue();
    // A relation gives its table a column with the suffix _localDB, which the rows below fill with
    // the local key of the other row.
    loadMigrations(
      createTable('1', 'customer', field('api_id', 'INTEGER'), field('name')),
      createTable('2', 'site', field('name'), relation('owner', 'customer')),
      createTable('3', 'room', field('name'), relation('site', 'site')),
    );
    const accessStoreService = TestBed.inject(AccessStoreService);
    StaticServiceAccessor.setService('accessStoreService', accessStoreService);
    await firstValueFrom(TestBed.inject(DatabaseSQLService).initAndMigrate('project'));
    // Subscribed before a form is shown, or its event would be missed. Each later event replaces
    // the form, so the tests look at the latest one.
    TestBed.inject(TransferService).dynamicEventsFormUpdate.subscribe(({ data }) => {
      form = data.form;
    });
  });

  const create = (table: string, document: DocumentRecord) =>
    firstValueFrom(TestBed.inject(DatabaseSQLService).createDocument(table, document));
  // A stored document opens the form for editing; without one the form is new.
  const show = async (elements: object[], baseDocument?: DocumentRecord, values: object = {}) => {
    const formType = baseDocument ? 'edit' : 'new';
    const entryData = { formData: { formType, baseDocument } } as EntryData;
    const pageData = { currentRoute: 'visit', entryData, flowData: {} };
    page.show('Form', { elements, ...values }, { pageData });
    await settle();
  };
  /** Lets the lists arrive. */
  const settle = async () => {
    // Real time has to pass, since the start timer and the reads from the database are not faked.
    // Only then does the check render what has arrived.
    await new Promise((resolve) => setTimeout(resolve, 40));
    page.check();
  };
  const listOf = (index = 0) => page.findAll('select')[index] as HTMLSelectElement;
  const textsOf = (index = 0) => [...listOf(index).options].map(({ text }) => text.trim());
  const shown = (index = 0) => listOf(index).selectedOptions[0]?.text.trim();
  // Setting the index by script fires no event, so the change is dispatched by hand. A text that
  // is not in the list gives -1 and would select nothing.
  const choose = async (text: string, index = 0) => {
    listOf(index).selectedIndex = textsOf(index).indexOf(text);
    listOf(index).dispatchEvent(new Event('change'));
    await settle();
  };
  const send = async (event: DynamicEvent) => {
    TestBed.inject(TransferService).sendDynamicEvent(event);
    await settle();
  };

  describe('that depends on another one', () => {
    beforeEach(async () => {
      await create('customer', { name: 'Bakery' });
      await create('customer', { name: 'School' });
      // Created one after the other, so Oven gets the local key 1, Shop 2 and Gym 3. The first two
      // belong to Bakery, the last to School.
      for (const [name, owner] of Object.entries({ Oven: 1, Shop: 1, Gym: 2 })) {
        await create('site', { name, owner_localDB: owner });
      }
    });

    // The child must find its parent's choice even if it is built first. Site 2 is Shop, and the
    // rows are expected with the highest key first, so Shop stands before Oven. Opening must not
    // make the form dirty.
    it.each([
      { order: 'before', elements: [parent, child], index: 1 },
      { order: 'after', elements: [child, parent], index: 0 },
    ])('has its list when a stored document opens, standing $order it', async (test) => {
      await show(test.elements, { client_localDB: 1, site_localDB: 2 });
      expect(shown(test.index)).toBe('Shop');
      expect(textsOf(test.index)).toEqual(['select.default.value', 'Shop', 'Oven']);
      expect(form.dirty).toBe(false);
    });

    it('is emptied by another choice at once, and offers what belongs to that', async () => {
      await show([parent, child], { client_localDB: 1, site_localDB: 2 });
      // Not done with choose, which would wait: the child's value has to be null in the same turn,
      // before any list is loaded.
      listOf().selectedIndex = textsOf().indexOf('School');
      listOf().dispatchEvent(new Event('change'));
      expect(form.value).toEqual({ client_localDB: 2, site_localDB: null });
      await settle();
      expect(textsOf(1)).toEqual(['select.default.value', 'Gym']);
      await choose('Gym', 1);
      expect(form.value).toEqual({ client_localDB: 2, site_localDB: 3 });
    });

    // A question with several choices stores them as JSON text, here [1,3]. The sites of Bakery
    // and Hotel are expected together, by descending key: Pool 4, Shop 2, Oven 1. An emptied
    // choice brings back the hint to choose the parent first.
    it.each([{ cascadeUseRelation: true }, { cascadeUseRelation: false }])(
      'offers what belongs to any of several choices ($cascadeUseRelation)',
      async ({ cascadeUseRelation }) => {
        await create('customer', { name: 'Hotel' });
        await create('site', { name: 'Pool', owner_localDB: 3 });
        const several = piece('DropdownQuestion', { ...parent.object, multiple: true });
        const parentRefField = cascadeUseRelation ? 'owner' : 'owner_localDB';
        const values = { ...child.object, cascadeUseRelation, parentRefField };
        // The parent shows a button instead of a select when it takes several values, so the
        // child's select is the one at index 0.
        await show([several, piece('DropdownQuestion', values)], { client_localDB: '[1,3]' });
        expect(textsOf()).toEqual(['select.default.value', 'Pool', 'Shop', 'Oven']);
        form.patchValue({ client_localDB: '[]' });
        await settle();
        expect(textsOf()).toEqual(['dropdown_parent_first']);
      },
    );

    it('follows the other one in the form that a designer has just edited, too', async () => {
      await show([parent, child], { client_localDB: 1, site_localDB: 2 });
      const parameters = TestBed.inject(ConfigParametersService);
      // Editing is switched on and off again, which replaces the form. The child has to follow the
      // parent of the new form, not that of the old one.
      for (const isEdited of [true, false]) {
        parameters.stateChange(isEdited);
        await settle();
      }
      // The lists of the new form.
      await settle();
      await choose('School');
      expect(textsOf(1)).toEqual(['select.default.value', 'Gym']);
      expect(form.value).toEqual({ client_localDB: 2, site_localDB: null });
    });

    it('forgets the choice of the one above that, too', async () => {
      // Only the clearing matters here, so this one reads the sites again and refers to a plain
      // column.
      const grandchild = dropDown('visit', sites, {
        parent: 'site_localDB',
        parentRefField: 'name',
      });
      const middle = { ...child.object, transferValueDynamically: true };
      await show([parent, piece('DropdownQuestion', middle), grandchild], {
        client_localDB: 1,
        site_localDB: 2,
        visit: 3,
      });
      // The change passes down two levels: client becomes 2, which empties the site, and the
      // emptied site in turn empties the visit.
      await choose('School');
      expect(form.value).toEqual({ client_localDB: 2, site_localDB: null, visit: null });
    });

    // The place tells where the question that shows stands among the two. The other one has a
    // condition that is false and reads another table, and the room must not follow it.
    it.each(['first', 'last'])(
      'follows the %s of two questions that share a key and take turns',
      async (place) => {
        await create('room', { name: 'Kitchen', site_localDB: 1 });
        const site = dropDown('site_localDB', sites, { transferValueDynamically: true });
        const hidden = dropDown('site_localDB', customers, {
          transferValueDynamically: true,
          dynamicCondition: 'false',
        });
        const room = dropDown(
          'room',
          { ...customers, database: 'room' },
          { parent: 'site_localDB', parentRefField: 'site', cascadeUseRelation: true },
        );
        const elements = place === 'first' ? [site, hidden, room] : [hidden, site, room];
        await show(elements, { site_localDB: 1 });
        // The hidden question has no select, so the room's is at index 1 in both orders.
        expect(textsOf(1)).toEqual(['select.default.value', 'Kitchen']);
      },
    );

    it('stays empty until there is a choice', async () => {
      await show([parent, child]);
      expect(textsOf(1)).toEqual(['dropdown_parent_first']);
    });

    it('is narrowed by a typed text within what belongs to the choice', async () => {
      // With a minimum of two characters, "SH" finds Shop whatever its capitals. The single "o"
      // shows the message and leaves the last list standing, and an empty text brings back both
      // sites of Bakery.
      const filtered = { ...child.object, filtered: true, minCharFilter: 2 };
      await show([parent, piece('DropdownQuestion', filtered)], { client_localDB: 1 });
      const type = async (text: string) => {
        const filter = page.find<HTMLInputElement>('input');
        filter.value = text;
        filter.dispatchEvent(new Event('input'));
        await settle();
      };
      await type('SH');
      expect(textsOf(1)).toEqual(['select.default.value', 'Shop']);
      await type('o');
      expect(page.text).toContain('Merci de taper plus de caractères');
      expect(textsOf(1)).toEqual(['select.default.value', 'Shop']);
      await type('');
      expect(page.text).not.toContain('Merci de taper plus de caractères');
      expect(textsOf(1)).toEqual(['select.default.value', 'Shop', 'Oven']);
      await choose('School');
      expect(textsOf(1)).toEqual(['select.default.value', 'Gym']);
    });
  });

  describe('over a table', () => {
    beforeEach(async () => {
      // Bakery and École get the API key -1, as rows that were never sent; Hotel gets 52 and Port
      // 53. The local keys are 1 to 4.
      for (const [index, name] of ['Bakery', 'École', 'Hotel', 'Port'].entries()) {
        await create('customer', { name, api_id: index < 2 ? -1 : 50 + index });
      }
    });

    // The limit of 1 lets only Port be read, so a stored row has to be fetched on its own and
    // appended: the empty item, Port and that row make three. An API key of -1 counts as no
    // choice, so two items are left, yet the form keeps the -1 until the user chooses.
    it.each([
      { valueFieldType: 'LocalKey', stored: 1, shown: 'Bakery', first: 'Port', value: 4 },
      { valueFieldType: 'APIKey', stored: 52, shown: 'Hotel', first: 'Port', value: 53 },
      {
        valueFieldType: 'APIKey',
        stored: -1,
        shown: 'select.default.value',
        first: 'Port',
        value: 53,
      },
      { valueFieldType: 'Custom', stored: 'École', shown: 'École', first: 'Port', value: 'Port' },
    ])('shows $shown for $stored as $valueFieldType', async (test) => {
      const source = {
        ...customers,
        valueFieldType: test.valueFieldType,
        valueFieldCustom: 'name',
      };
      await show([dropDown('client', source, { displayLimit: 1 })], { client: test.stored });
      expect(shown()).toBe(test.shown);
      expect(textsOf()).toHaveLength(test.shown === 'select.default.value' ? 2 : 3);
      expect(form.value).toEqual({ client: test.stored });
      await choose(test.first);
      expect(form.value).toEqual({ client: test.value });
    });

    // The submitted row is chosen by the key that the question uses: 1 as local key, 52 as API
    // key. A row whose API key is still -1 can't be chosen that way, so 53 stays.
    it.each([
      { valueFieldType: 'LocalKey', xxx_id: 1, api_id: -1, chosen: 1 },
      { valueFieldType: 'APIKey', xxx_id: 3, api_id: 52, chosen: 52 },
      { valueFieldType: 'APIKey', xxx_id: 1, api_id: -1, chosen: 53 },
    ])('chooses a row that another form stored, by its $valueFieldType', async (test) => {
      const source = { ...customers, valueFieldType: test.valueFieldType };
      const reload = { reloadFormId: 'new-customer', reloadFormIdSetDocId: true };
      await show([dropDown('client', source, reload)], { client: 53 });
      const document = { xxx_id: test.xxx_id, api_id: test.api_id };
      const data = { formId: 'new-customer', formData: {} as never, document };
      // A form with another id comes first and must change nothing.
      await send({ type: 'SubmitForm', data: { ...data, formId: 'another' } });
      expect(form.value).toEqual({ client: 53 });
      await send({ type: 'SubmitForm', data });
      expect(form.value).toEqual({ client: test.chosen });
    });

    // An API key that is known wins over the local link: 52 leads to Hotel, row 3, despite the -2.
    // With -1 the local link 2 is taken as it stands, and for 99, which no row has, the -2
    // remains.
    it.each([
      { document: { client: 52, client_localDB: -2 }, linked: 3 },
      { document: { client: -1, client_localDB: 2 }, linked: 2 },
      { document: { client: 99, client_localDB: -2 }, linked: -2 },
    ])('finds the row that $document links to', async ({ document, linked }) => {
      vi.spyOn(console, 'warn').mockReturnValue();
      await show([dropDown('client_localDB', customers)], document);
      expect(form.value).toEqual({ client_localDB: linked });
    });
  });

  // Stored values and options may differ in type: 3 finds '3', 0 finds false and 1 finds 'true'.
  // An exact match is not lost to this, as 0 picks item 0 and not item 1. A value without an
  // option is shown as it is stored, and none of these cases rewrites the form.
  it.each([
    { stored: '3', values: ['3', 4], shown: 'item 3' },
    { stored: 3, values: ['3', 4], shown: 'item 3' },
    { stored: 0, values: [1, 0], shown: 'item 0' },
    { stored: 0, values: [true, false], shown: 'item false' },
    { stored: false, values: [true, false], shown: 'item false' },
    { stored: 1, values: ['true', 'false'], shown: 'item true' },
    { stored: 'dismissed', values: [1, 2], shown: 'dismissed' },
  ])(
    'shows "$shown" for $stored, and leaves the form as it is',
    async ({ stored, values, shown: text }) => {
      await show([dropDown('a', null, options(...values))], { a: stored });
      expect(shown()).toBe(text);
      expect(form.value).toEqual({ a: stored });
      expect(form.dirty).toBe(false);
    },
  );

  // Choosing 2 stores 2 * 2 = 4, but the list goes on showing item 2, although no option holds 4.
  // If the expression fails or ends without a value, the choice itself is stored.
  it.each([
    { valueChange: '__value__ * 2', stored: 4 },
    { valueChange: 'rxjs.throwError(() => new Error())', stored: 2 },
    { valueChange: 'rxjs.EMPTY', stored: 2 },
  ])(
    'stores $stored for a choice that changes by $valueChange',
    async ({ valueChange, stored }) => {
      vi.spyOn(console, 'error').mockReturnValue();
      await show([dropDown('a', null, { ...options(1, 2), valueChange })]);
      await choose('item 2');
      expect(form.value).toEqual({ a: stored });
      expect(shown()).toBe('item 2');
    },
  );

  it('takes a choice back', async () => {
    await show([dropDown('a', null, { ...options(1, 2), displayUnselectButton: true })], { a: 2 });
    page.find('button').click();
    await settle();
    expect(form.value).toEqual({ a: null });
    // The button goes away with the choice, since nothing is left to take back.
    expect(page.findAll('button')).toEqual([]);
  });

  it('finds fixed items without minding capitals and accents', async () => {
    await show([dropDown('a', null, { ...options('École', 'Hôtel'), filtered: true })]);
    const filter = page.find<HTMLInputElement>('input');
    // Accents are split off and dropped and capitals lowered on both sides, so "item École" is
    // compared as "item ecole", which contains the typed text.
    filter.value = 'ecole';
    filter.dispatchEvent(new Event('input'));
    await settle();
    expect(textsOf()).toEqual(['select.default.value', 'item École']);
  });

  it('offers what expressions give, even if they never end or fail', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    // The first gives two values at once and so two items with the same text. The second never
    // completes, yet its 3 must arrive, or the whole list would wait for it. The last two fail and
    // are left out without harming the others.
    const expressions = {
      two: 'rxjs.of(1, 2)',
      endless: 'rxjs.concat(rxjs.of(3), rxjs.NEVER)',
      wrong: 'nobody.knows.this',
      failing: 'rxjs.throwError(() => new Error())',
    };
    const evaluated = Object.entries(expressions).map(([display, evalValue]) =>
      piece('DDStaticOption', { display, evalValue }),
    );
    await show([dropDown('a', null, { options: evaluated })], { a: 3 });
    // Evaluating may take longer than one wait, so the list is looked at repeatedly until it is
    // complete.
    await vi.waitFor(async () => {
      await settle();
      expect(textsOf()).toEqual(['select.default.value', 'two', 'two', 'endless']);
    });
    expect(shown()).toBe('endless');
  });

  // With several values, an empty list and the text null are no answer, but [0] is one. For fixed
  // items even 0 and -1 are answers, because the project picks those values itself. Over a table,
  // -1 and -2 link to no row, so a required question stays invalid.
  it.each([
    { values: { multiple: true }, value: '[]', isValid: false },
    { values: { multiple: true }, value: 'null', isValid: false },
    { values: { multiple: true }, value: '[0]', isValid: true },
    { values: {}, value: 0, isValid: true },
    { values: {}, value: -1, isValid: true },
    {
      values: { databaseOptions: piece('DDDatabaseConfig', customers) },
      value: -1,
      isValid: false,
    },
    {
      values: { databaseOptions: piece('DDDatabaseConfig', customers) },
      value: -2,
      isValid: false,
    },
  ])('counts $value as an answer: $isValid ($values)', async ({ values, value, isValid }) => {
    await show([dropDown('a', null, { ...options(1), ...values, required: true })], { a: value });
    expect(form.valid).toBe(isValid);
  });
});
