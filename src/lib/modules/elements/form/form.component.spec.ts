/*
 * Shows a form on a test page and checks it from outside, through its fields, its buttons and the
 * events it exchanges with the transfer service. The helpers set a field or send an event, then
 * advance fake time and let the page follow. Every form update is collected in a shared list, from
 * which the tests read the live form group. The last group replaces the action service by a mock,
 * to follow when a form that acts on changes starts a run and with which data.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { FormGroup } from '@angular/forms';
import { EMPTY, Subject, firstValueFrom, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context, EntryData, FormData, PageData } from '#lib/config-forms/definitions/context';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { storedPage } from '#lib/config-management/online/tree/testing/test-configuration';
import type { ConfigVersion } from '#lib/documents/config-document';
import type {
  DynamicEvent,
  FormUpdateEvent,
} from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';
import { BUILD_PLATFORM } from '#variant/elements/framework/testing/build-platform';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import type { Form } from './form.definition';

/**
 * The cast lets TypeScript compare the constant with a platform that its own literal type may not
 * include.
 */
const IS_PHONE = (BUILD_PLATFORM as string) === Config.PLATFORMS.MOBILE_NATIVE;

const piece = (name: string, object: object) => ({ class: name, object });
/**
 * The given values come last, so a test can replace the id or the label while the key stays
 * shared.
 */
const text = (key: string, values: object = {}) =>
  piece('LabelAndTextQuestion', { id: `${key}-id`, key, label: key, ...values });

describe('a form', () => {
  const page = useTestPage();
  const originalEnvironment = EnvironmentLoader.env;
  let pageData: PageData;
  let updates: FormUpdateEvent['data'][];

  beforeEach(() => {
    // The fake clock has to be in place before a form is shown, since the wait helper only
    // advances fake time.
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockImplementation(() => undefined);
    EnvironmentLoader.env = { ...originalEnvironment, configDisplay: false };
    updates = [];
    TestBed.inject(TransferService).dynamicEventsFormUpdate.subscribe(({ data }) =>
      updates.push(data),
    );
  });
  // The environment and the configuration are static state, which would otherwise reach the tests
  // that follow.
  afterEach(() => {
    vi.useRealTimers();
    EnvironmentLoader.env = originalEnvironment;
    StaticConfig.config = StaticConfig.getBaseEmpty();
  });

  // Keeps the page data in the outer variable, as the form completes them and a test can then look
  // at the result. The short wait lets the form finish opening before the first expectation.
  const show = async (elements: object[], values: object = {}, entryData: EntryData = {}) => {
    pageData = { currentRoute: 'visit', entryData, flowData: {} };
    const form = page.show<Form>('Form', { elements, ...values }, { pageData });
    await wait(5);
    return form;
  };
  /** Lets time pass, and the screen follow. */
  const wait = async (time = 0) => {
    await vi.advanceTimersByTimeAsync(time);
    page.check();
  };
  const field = (key: string) => page.find<HTMLInputElement>(`#${key}`);
  const type = async (key: string, value: string) => {
    field(key).value = value;
    field(key).dispatchEvent(new InputEvent('input'));
    page.check();
    await wait();
  };
  const send = async (event: DynamicEvent) => {
    TestBed.inject(TransferService).sendDynamicEvent(event);
    await wait();
  };
  // Takes the form group from the latest update, so it works only after the form has told of
  // itself. A form without page data sends no update, and this would throw.
  const form = (): FormGroup => updates[updates.length - 1].form;

  it.each<{ where: string; key?: string; values?: object; submission?: string; presses: number }>([
    { where: 'the last field of a sign-in', presses: 1 },
    { where: 'a composed word', values: { isComposing: true }, presses: 0 },
    { where: 'the search of a drop-down', key: 'b', presses: 0 },
    { where: 'a form that looks something up', submission: 'storeLocal', presses: 1 },
    { where: 'a form that becomes a document', submission: 'storeDB', presses: 0 },
  ])('presses its submit button $presses times for Enter in $where', async (example) => {
    // The name type stands for the kind of submission here and hides the helper that types into a
    // field. In the rows without a submission it is undefined.
    const { key = 'a', values, submission: type, presses } = example;
    const elements = [piece('SubmitForm', { type })];
    // The submit action stands only in the stored configuration of the page, not among the
    // elements shown below. The last two rows differ in nothing but its type, and that decides
    // whether Enter presses the button.
    StaticConfig.config.configVersion = {
      configRaw: { pages: [storedPage('visit', { elements })] },
    } as unknown as ConfigVersion;
    const list = { key: 'b', filtered: true, options: [{ display: 'One', value: 1 }] };
    await show([text('a'), piece('DropdownQuestion', list), piece('SubmitButton', { id: 'save' })]);
    const press = vi.spyOn(page.find('app-submit-button-cmp button'), 'click');
    field(key).dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...values }),
    );
    expect(press).toHaveBeenCalledTimes(presses);
  });

  it('opens a new document on a page without data, and tells of itself', async () => {
    await show([text('a', { defaultValue: '"default"' }), text('b')]);
    // The page data came with an empty entryData. The form has added its own formData to them,
    // with the id by which the events in later tests address it.
    expect(pageData.entryData).toEqual({
      formData: { formType: 'new', formId: 'Form-1', usePageData: true },
    });
    expect(field('a').value).toBe('default');
    expect(field('b').disabled).toBe(false);
    expect(updates).toHaveLength(1);
    expect(updates[0]).toMatchObject({
      formId: 'Form-1',
      formData: { formType: 'new', baseDocument: { a: 'default' }, usePageData: true },
    });
    await type('b', 'typed');
    expect(form().value).toEqual({ a: 'default', b: 'typed' });
  });

  it('forgets itself when it leaves', async () => {
    await show([]);
    page.leave();
    // This subscription begins after the form has left, so it would receive something only if the
    // service still held the form's last update for late subscribers.
    const late: unknown[] = [];
    TestBed.inject(TransferService).dynamicEventsFormUpdate.subscribe((event) => late.push(event));
    expect(late).toEqual([]);
  });

  it('begins empty and silent without page data', async () => {
    await show([text('a', { defaultValue: '"default"' })], { usePageData: false });
    expect(field('a').value).toBe('');
    expect(field('a').disabled).toBe(false);
    expect(updates).toEqual([]);
  });

  it.each([true, false])(
    'lets the designer edit the rows of its lists (%s)',
    async (usePageData) => {
      const list = piece('Collection', { id: 'rows-id', key: 'rows', elements: [text('a')] });
      await show([list], { usePageData });
      expect(page.findAll('.app-entry')).toHaveLength(0);
      // The list has no rows of its own in either case. The one entry appears only after this
      // change of state, with page data and without.
      TestBed.inject(ConfigParametersService).stateChange(true);
      await wait(5);
      expect(page.findAll('.app-entry')).toHaveLength(1);
    },
  );

  it.each([
    {
      entryData: { user: 1 },
      message: 'pageData has to contain entryData.formData for form component',
    },
    {
      entryData: { formData: {} },
      message: 'pageData has to contain entryData.formData.formType for form component',
    },
    {
      entryData: { formData: { formType: 'old' } },
      message: 'pageData.entryData.formData.formType should be new|edit|duplicate',
    },
    {
      entryData: { formData: { formType: 'edit' } },
      message: 'a form EntryData with type edit has to contain a baseDocument field',
    },
  ])(
    'shows its blocks but no question for $entryData, and its button says so',
    async ({ entryData, message }) => {
      // The error goes to the error handler instead of breaking the page, so the test compares the
      // handler's calls. The mock also keeps the expected error out of the output.
      const handleError = vi
        .spyOn(TestBed.inject(ErrorHandler), 'handleError')
        .mockImplementation(() => undefined);
      const button = piece('SubmitButton', { id: 'save', order: 1 });
      const elements = [piece('Label', { text: 'greeting' }), text('a'), button];
      await show(elements, {}, entryData as EntryData);
      // This is only what the label makes of its key. A question on the page would add its own
      // label, "a", to the text.
      expect(page.text).toBe('Hello');
      expect(handleError.mock.calls).toEqual([[new Error(message)]]);
      expect(updates).toEqual([]);

      const toast = { execute: vi.fn(() => EMPTY) };
      vi.spyOn(StaticDecoder, 'createClass').mockReturnValueOnce(toast as never);
      page.find('app-submit-button-cmp button').click();
      expect(toast.execute).toHaveBeenCalledOnce();
    },
  );

  // The second condition gives the text "false", which is not empty and therefore still shows the
  // question in a browser, while a phone hides it. What the test expects thus depends on the
  // platform.
  it.each([
    { condition: 'globalForm.value.a === "yes"', canHide: true },
    // Any text shows an element in a browser.
    { condition: 'String(globalForm.value.a === "yes")', canHide: IS_PHONE },
  ])('wants an answer only while $condition shows its question', async ({ condition, canHide }) => {
    await show([
      text('a'),
      text('b', { required: true, dynamicCondition: condition, checkConditionOnlyOnce: false }),
    ]);
    // At first a is empty. If the condition can hide b, its missing answer does not count and the
    // form is valid; if b stays visible, the required field makes it invalid.
    expect(form().valid).toBe(canHide);
    await type('a', 'yes');
    expect(form().valid).toBe(false);
    await type('b', 'answer');
    expect(form().value).toEqual({ a: 'yes', b: 'answer' });
    await type('a', 'no');
    // The answer of a question that is hidden again drops out of the value of the form.
    expect(form().value).toEqual(canHide ? { a: 'no' } : { a: 'no', b: 'answer' });
  });

  it('keeps the answers of a part that is left, and wants none that its return does not show', async () => {
    const onlyFor = (key: string) => ({
      dynamicCondition: `globalForm.value.${key} === "yes"`,
      checkConditionOnlyOnce: false,
    });
    // The condition of d depends on b, which stands outside the group, so it can change while the
    // group is not on the page.
    const part = [text('c'), text('d', { required: true, ...onlyFor('b') })];
    await show([
      text('a'),
      text('b'),
      piece('GroupContainer', { elements: part, ...onlyFor('a') }),
    ]);
    await type('a', 'yes');
    await type('b', 'yes');
    await type('c', 'answer');
    expect(form().valid).toBe(false);
    await type('a', 'no');
    // The group has left the page, but the answer given in it stays in the value of the form.
    expect(form().value).toMatchObject({ c: 'answer' });
    // With b changed while the group is away, d must not be shown when the group returns. If d
    // still counted as required from before, the form would stay invalid.
    await type('b', 'no');
    await type('a', 'yes');
    expect(field('c').value).toBe('answer');
    expect(form().valid).toBe(true);
  });

  it('shares one control between questions that take turns', async () => {
    const turn = (id: string, answer: string) =>
      text('shared', {
        id,
        dynamicCondition: `globalForm.value.a === "${answer}"`,
        checkConditionOnlyOnce: false,
      });
    // Both questions have the same key but different ids, and one stands before a and the other
    // after it. In each turn one leaves as the other comes, and the leaving one must not disable
    // the control that the other now uses.
    await show([turn('one', 'yes'), text('a'), turn('two', 'no')]);
    for (const answer of ['yes', 'no', 'yes']) {
      await type('a', answer);
      expect(field('shared').disabled).toBe(false);
      expect(form().value).toEqual({ a: answer, shared: '' });
    }
  });

  it('can be saved while it asks nothing, without what it hides', async () => {
    const run = vi
      .spyOn(TestBed.inject(ActionService), 'executeActions')
      .mockReturnValue(new Subject());
    const actionList = piece('ActionList', { actions: [{ id: 'save' }] });
    const button = piece('SubmitButton', { id: 'save', actionList });
    await show([text('a', { dynamicCondition: 'false' }), button]);
    page.find('app-submit-button-cmp button').click();
    const { formData } = run.mock.lastCall?.[1] ?? {};
    // When all controls of an Angular group are disabled, the group is not valid, and its value
    // then includes the disabled ones. Neither may reach the run: the form counts as valid, and
    // the hidden answer is left out.
    expect(formData?.formInvalid).toBe(false);
    expect(formData?.inProgressFormValue).toEqual({});
  });

  it('cannot be saved while its questions are still on their way', async () => {
    const kind = StaticDecoder.elementDeclarations.find(
      (entry) => entry?.name === 'TimePickerQuestion',
    );
    const { component } = kind!;
    const { type: loaded } = component;
    const arrival = new Subject<never>();
    const load = vi.spyOn(component, 'load').mockReturnValue(firstValueFrom(arrival));
    // Puts the loaded type back before the promise resolves, so whoever waits for it finds the
    // component in place.
    const arrive = () => {
      component.type = loaded;
      load.mockRestore();
      arrival.next(loaded as never);
    };
    // The declaration is shared by all tests, so it is restored even when an expectation fails. A
    // second call after the one in the test changes nothing.
    onTestFinished(arrive);
    component.type = undefined;
    const run = vi
      .spyOn(TestBed.inject(ActionService), 'executeActions')
      .mockReturnValue(new Subject());
    const actionList = piece('ActionList', { actions: [{ id: 'save' }] });
    const button = piece('SubmitButton', { id: 'save', actionList });
    await show([piece('TimePickerQuestion', { key: 'hour' }), button]);
    page.find('app-submit-button-cmp button').click();
    // One question of the form has not been loaded yet, so the click must not start a run that
    // would lack its answer.
    expect(run).not.toHaveBeenCalled();

    arrive();
    await wait();
    await wait();
    page.find('app-submit-button-cmp button').click();
    expect(run).toHaveBeenCalledOnce();
  });

  it('checks no other question for a typed letter', async () => {
    const { elements } = await show([text('a'), text('b')]);
    // Typing into b afterwards proves that the spy does notice a check, so its silence while a
    // changes means something.
    const displayError = vi.spyOn(elements[1] as never, 'displayError');
    await type('a', 'x');
    expect(displayError).not.toHaveBeenCalled();
    await type('b', 'x');
    expect(displayError).toHaveBeenCalled();
  });

  it('takes the values that actions force into it', async () => {
    await show([text('a')]);
    const force = (formId: string, fieldKey: string, value: unknown) =>
      send({ type: 'ForceFormFieldValue', data: { formId, fieldKey, value } });
    await force('Form-1', 'a', 'forced');
    // An event for another form id is ignored without a word. An unknown key in this form is
    // logged instead, together with the keys that exist.
    await force('another', 'a', 'lost');
    expect(field('a').value).toBe('forced');
    await force('Form-1', 'b', 'lost');
    expect(console.log).toHaveBeenCalledWith('no form key', 'b', 'in form', 'Form-1');
    expect(console.log).toHaveBeenCalledWith('available keys', '["a"]');
  });

  describe('that acts on changes of value', () => {
    let contexts: Context[];
    // Each run takes the next function from this list, so its effect happens when the run starts.
    // Once the list is empty, a run gets a subject that never completes and stays under way.
    let answers: (() => Observable<ActionsReport>)[];

    beforeEach(() => {
      contexts = [];
      answers = [];
      vi.spyOn(TestBed.inject(ActionService), 'executeActions').mockImplementation((_, context) => {
        contexts.push(context as Context);
        return (answers.shift() ?? (() => new Subject<ActionsReport>()))();
      });
    });

    const showActing = () =>
      show([text('a')], {
        executeActionsOnValueChange: true,
        actionList: piece('ActionList', { actions: [{ id: 'save' }] }),
      });
    const formData = () => contexts.map((context) => context.formData as FormData);

    it('runs the actions once after the last change', async () => {
      await showActing();
      for (const letters of ['t', 'te', 'tex', 'text']) {
        await type('a', letters);
        await wait(500);
      }
      expect(contexts).toHaveLength(0);
      // The letters come 500 ms apart, and each one starts the waiting time anew. Only here have
      // 2000 ms passed since the last: 500 in the loop and 1500 now.
      await wait(1500);
      expect(contexts).toMatchObject([{ OriginElement: 'Form', currentRoute: 'visit' }]);
      expect(formData()).toEqual([
        {
          formType: 'new',
          baseDocument: {},
          inProgressFormValue: { a: 'text' },
          formId: 'Form-1',
          formInvalid: false,
        },
      ]);
    });

    it('edits what the run before has stored, however long that took', async () => {
      const firstRun = new Subject<ActionsReport>();
      answers = [() => firstRun];
      await showActing();
      await type('a', 'first');
      await wait(2000);
      await type('a', 'second');
      await wait(2000);
      // The second change has waited long enough, but the first run is not finished, so no other
      // run begins beside it.
      expect(contexts).toHaveLength(1);

      const document = { xxx_id: 1, a: 'first' };
      const submitted = { formId: 'Form-1', formData: formData()[0], document };
      // Only the second of these events counts: the first names another form, and the third brings
      // no document, which must not undo what the second one told.
      await send({ type: 'SubmitForm', data: { ...submitted, formId: 'another' } });
      await send({ type: 'SubmitForm', data: submitted });
      await send({ type: 'SubmitForm', data: { ...submitted, document: null } });
      // The end of the first run releases the waiting one, which now edits the stored document
      // instead of creating another.
      firstRun.complete();
      expect(formData()[1]).toMatchObject({
        formType: 'edit',
        baseDocument: document,
        inProgressFormValue: { a: 'second' },
      });
      // The update sent when the form opened is not changed afterwards by what the run has stored.
      expect(updates[0].formData.formType).toBe('new');
    });

    it('goes on after a run that failed, and finishes the last one when it leaves', async () => {
      const handleError = vi
        .spyOn(TestBed.inject(ErrorHandler), 'handleError')
        .mockImplementation(() => undefined);
      const secondRun = new Subject<ActionsReport>();
      answers = [() => throwError(() => new Error('no space')), () => secondRun];
      await showActing();
      await type('a', 'first');
      await wait(2000);
      // The failure is reported, but it must not end the stream of changes, or the second text
      // would never be stored.
      expect(handleError).toHaveBeenCalledWith(new Error('no space'));
      await type('a', 'second');
      await wait(2000);
      page.leave();
      // Leaving the page must not unsubscribe from a run under way, since that could cancel the
      // storing halfway.
      expect(secondRun.observed).toBe(true);
    });

    it('stores what was typed last when it leaves, in the document of the run before', async () => {
      const firstRun = new Subject<ActionsReport>();
      answers = [() => firstRun];
      await showActing();
      await type('a', 'first');
      await wait(2000);
      await type('a', 'second');
      // The form leaves before the waiting time for the second text is over and while the first
      // run still goes on, so the last run can start only after the form is gone.
      page.leave();

      const document = { xxx_id: 1, a: 'first' };
      const submitted = { formId: 'Form-1', formData: formData()[0], document };
      // The form still listens after it has left. Without this document the last run would create
      // a second one.
      TestBed.inject(TransferService).sendDynamicEvent({ type: 'SubmitForm', data: submitted });
      firstRun.complete();
      expect(formData()[1]).toMatchObject({
        formType: 'edit',
        baseDocument: document,
        inProgressFormValue: { a: 'second' },
      });
    });

    it('leaves alone what the form before it on the same page still stores', async () => {
      const firstRun = new Subject<ActionsReport>();
      answers = [() => firstRun];
      await showActing();
      await type('a', 'first');
      // Leaving starts the first run at once, and it is still under way when a form with the same
      // id opens.
      page.leave();
      await showActing();
      const document = { xxx_id: 1, a: 'first' };
      await send({
        type: 'SubmitForm',
        data: { formId: 'Form-1', formData: formData()[0], document },
      });
      await type('a', 'other');
      await wait(2000);
      // The document belongs to the run of the form before, so the same form id is not enough for
      // this form to take it over, and its own text begins a new document.
      expect(formData()[1]).toMatchObject({ formType: 'new', baseDocument: {} });
    });

    it('comes to rest after an action has computed a field', async () => {
      await showActing();
      // There are more answers than runs expected, so a form that kept starting new runs would be
      // noticed. Each answer sends a new array, so equal content has to count as no change.
      answers = Array.from({ length: 9 }, () => () => {
        const data = { formId: 'Form-1', fieldKey: 'a', value: [1, 2] };
        TestBed.inject(TransferService).sendDynamicEvent({ type: 'ForceFormFieldValue', data });
        return EMPTY;
      });
      await type('a', 'typed');
      await wait(20_000);
      expect(form().value).toEqual({ a: [1, 2] });
      // The typed text starts the first run, which forces [1, 2] into the field. That change
      // starts the second run, which forces the same value and so changes nothing more.
      expect(contexts).toHaveLength(2);
    });

    it.each([
      {
        what: 'what the rows of a list do not show',
        question: piece('Collection', { key: 'b', elements: [text('price')] }),
        value: [{ price: '2', total: 4 }],
      },
      // A phone puts the present day in its place.
      { what: 'no date', question: piece('DatePickerQuestion', { key: 'b' }), value: '' },
    ])('comes to rest after an action has computed $what', async ({ question, value }) => {
      await show([text('a'), question], {
        executeActionsOnValueChange: true,
        actionList: piece('ActionList', { actions: [{ id: 'save' }] }),
      });
      answers = Array.from({ length: 9 }, () => () => {
        const data = { formId: 'Form-1', fieldKey: 'b', value };
        TestBed.inject(TransferService).sendDynamicEvent({ type: 'ForceFormFieldValue', data });
        return EMPTY;
      });
      await type('a', 'typed');
      await wait(20_000);
      expect(contexts.length).toBeLessThan(3);
      // The empty date is left out here, because a phone replaces it by the present day.
      if (value) {
        expect(formData()[1].inProgressFormValue).toEqual({ a: 'typed', b: value });
      }
    });

    it('stores a value that an action forced into it when it leaves', async () => {
      await showActing();
      const data = { formId: 'Form-1', fieldKey: 'a', value: 'scanned' };
      await send({ type: 'ForceFormFieldValue', data });
      // The waiting time has not passed yet, so it is leaving that starts the run. A forced value
      // counts as a change just like a typed one.
      page.leave();
      expect(formData()).toMatchObject([{ inProgressFormValue: { a: 'scanned' } }]);
    });

    it('runs the actions once when the application gets out of sight', async () => {
      await showActing();
      await type('a', 'text');
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
      document.dispatchEvent(new Event('visibilitychange'));
      // The run starts at once, without the waiting time. The check after another 2000 ms makes
      // sure that the pending change does not start it again.
      expect(formData()).toMatchObject([{ inProgressFormValue: { a: 'text' } }]);
      await wait(2000);
      expect(contexts).toHaveLength(1);
    });

    it('stores nothing when it leaves as it opened', async () => {
      await showActing();
      // The values that a form opens with are not a change, so nothing is left to store.
      page.leave();
      expect(contexts).toHaveLength(0);
    });
  });
});
