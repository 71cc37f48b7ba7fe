/*
 * Pins down what TransferService promises to the actions, elements and expressions that share it.
 * Page data is merged in and handed over once, flow data is kept by flow and variable, and dynamic
 * events go to whoever is listening. Updates of forms differ from other events: they have streams
 * of their own and are repeated to late listeners until the form is forgotten.
 */
import { FormGroup } from '@angular/forms';
import { config, map } from 'rxjs';
import type { FormData } from '#lib/config-forms/definitions/context';
import type { DynamicEvent } from './dynamic-event';
import { TransferService } from './transfer.service';

let transfer: TransferService;
// A new instance keeps data, listeners and remembered forms from leaking between tests. It is made
// outside Angular's injection context, so a call to `inject` in its constructor or fields would
// fail here.
beforeEach(() => (transfer = new TransferService()));

describe('page data', () => {
  it('is taken once', () => {
    transfer.addData({ currentRoute: 'home' });
    // This read leaves the data in place. `getPageData` empties it, so the second call below finds
    // nothing.
    expect(transfer.getDataPreserve()).toEqual({ currentRoute: 'home' });
    expect(transfer.getPageData()).toEqual({ currentRoute: 'home' });
    expect(transfer.getPageData()).toEqual({});
  });

  it('keeps what is present unless told to replace it', () => {
    transfer.setData({ currentRoute: 'home' });
    expect(transfer.addData({ currentRoute: 'list' })).toEqual({ currentRoute: 'home' });
    expect(transfer.addData({ currentRoute: 'list' }, false)).toEqual({ currentRoute: 'list' });
  });

  const picture = new Blob(['new']);
  // Null never replaces what is set, but fills a gap: `a` stays 1 while the missing `b` becomes
  // null. Undefined does replace. Lists merge by position, so [4] over [1, 2, 3] gives [4, 2, 3],
  // and a blob is replaced whole because it is neither a record nor a list.
  it.each([
    { present: undefined, value: 'edit', merged: 'edit' },
    { present: 'new', value: 'edit', merged: 'edit' },
    { present: 'new', value: { a: 1 }, merged: { a: 1 } },
    { present: { a: 1, b: 2 }, value: { b: 3 }, merged: { a: 1, b: 3 } },
    { present: { a: 1 }, value: null, merged: { a: 1 } },
    { present: { a: 1 }, value: 5, merged: { a: 1 } },
    { present: { a: 1 }, value: { a: null, b: null }, merged: { a: 1, b: null } },
    { present: { a: 1 }, value: { a: undefined }, merged: { a: undefined } },
    { present: { a: [1, 2, 3] }, value: { a: [4] }, merged: { a: [4, 2, 3] } },
    { present: { a: 'x' }, value: { a: { b: 1 } }, merged: { a: { b: 1 } } },
    { present: { a: new Blob(['old']) }, value: { a: picture }, merged: { a: picture } },
  ])('merges $value into $present at a path', ({ present, value, merged }) => {
    // `formData` stands beside the target to show that a merge at a path leaves its neighbours
    // alone.
    transfer.setData({ entryData: { formData: {}, part: present } });
    transfer.addDataInCompositeKey('entryData.part', value);
    // The strict comparison matters for the row with undefined: `toEqual` would take `{ a:
    // undefined }` and `{}` for the same.
    expect(transfer.getPageData()).toStrictEqual({ entryData: { formData: {}, part: merged } });
  });

  // A text where a record is needed gives way to a record, just as a missing one is made.
  it.each([{}, { entryData: { formData: 'a text in the way' } }])(
    'makes the records on the way to a value in %j',
    (data) => {
      transfer.setData(data as object);
      transfer.addDataInCompositeKey('entryData.formData.formType', 'edit');
      expect(transfer.getPageData()).toEqual({ entryData: { formData: { formType: 'edit' } } });
    },
  );

  it('is not a way into every other object', () => {
    // `JSON.parse` makes `__proto__` an ordinary own key, which the merge then meets while it
    // walks the entries. In an object literal the same name would set the prototype and never be
    // listed.
    transfer.deepMerge({ a: {} }, JSON.parse('{"__proto__": {"isAdmin": true}, "a": {"b": 1}}'));
    expect('isAdmin' in {}).toBe(false);
  });
});

describe('flow data', () => {
  it('tells a missing variable from a missing flow', () => {
    transfer.addFlowData('visit', { site: 12 });
    expect(transfer.readFlowData('visit', 'site')).toBe(12);
    expect(transfer.readFlowData('visit', 'user')).toBeUndefined();
    expect(transfer.readFlowData('order', 'site')).toBeNull();
  });

  it('removes variables that are set, and flows without one', () => {
    // False doesn't count as set, so `isDone` survives its removal and keeps the flow alive. In
    // the second half `site` is the only variable, and the flow goes with it.
    transfer.addFlowData('visit', { site: 12, isDone: false });
    transfer.removeInFlowData('visit', 'isDone');
    transfer.removeInFlowData('visit', 'site');
    expect(transfer.getFlowData()).toEqual({ visit: { isDone: false } });

    transfer.setFlowData({ visit: { site: 12 } });
    transfer.removeInFlowData('visit', 'site');
    expect(transfer.getFlowData()).toEqual({});
  });
});

describe('dynamic events', () => {
  const formUpdate = (form: FormGroup): DynamicEvent => ({
    type: 'FormUpdate',
    data: { formId: 'visit', formData: {} as FormData, form },
  });

  it('reach the listeners of the moment at once and in their order', () => {
    const heard: string[] = [];
    // Nobody listens yet, and this event isn't kept for later: neither listener below hears of it.
    transfer.sendDynamicEvent({ type: 'OrientationChange' });
    transfer.dynamicEvents.subscribe(({ type }) => heard.push(`first ${type}`));
    transfer.dynamicEvents.subscribe(({ type }) => heard.push(`second ${type}`));
    transfer.sendDynamicEvent({ type: 'UpdateElementsDisplay' });
    transfer.sendDynamicEvent(formUpdate(new FormGroup({})));
    // The form update is missing because it doesn't travel on `dynamicEvents`. Nothing is awaited
    // before this check, so delivery has to be synchronous.
    expect(heard).toEqual(['first UpdateElementsDisplay', 'second UpdateElementsDisplay']);
  });

  it('reach a listener that failed no more, and all others still', async () => {
    const reported: unknown[] = [];
    // RxJS hands errors of listeners to this global hook, and does so in a later task, hence the
    // wait below. It has to be reset at the end, or later tests would report into this list.
    config.onUnhandledError = (error) => reported.push(error);
    const heard: string[] = [];
    // Notes the name before it throws, so a second delivery to a failed listener would show up as
    // a second entry.
    const failOn = (name: string) => () => {
      heard.push(name);
      throw new Error(name);
    };
    transfer.dynamicEvents.subscribe(failOn('broken'));
    // An observer object behind an operator has to be cut off just like a bare callback.
    transfer.dynamicEvents
      .pipe(map((event) => event))
      .subscribe({ next: failOn('broken observer') });
    transfer.dynamicEvents.subscribe(() => heard.push('sound'));

    transfer.sendDynamicEvent({ type: 'UpdateElementsDisplay' });
    transfer.sendDynamicEvent({ type: 'UpdateElementsDisplay' });

    expect(heard).toEqual(['broken', 'broken observer', 'sound', 'sound']);
    await vi.waitFor(() => expect(reported).toHaveLength(2));
    expect(reported).toEqual([new Error('broken'), new Error('broken observer')]);
    config.onUnhandledError = null;
  });

  it('hand each form that is there to a button that names it', () => {
    const [visit, customer] = [new FormGroup({}), new FormGroup({})];
    const heard: unknown[] = [];
    transfer.sendDynamicEvent(formUpdate(visit));
    transfer.sendDynamicEvent({
      type: 'FormUpdate',
      data: { formId: 'customer', formData: {} as FormData, form: customer },
    });
    // The form asked for is handed over at once, although another form sent its update later.
    transfer.getFormUpdates('visit').subscribe(({ data }) => heard.push(data.form));
    expect(heard).toEqual([visit]);
    transfer.forgetForm(customer);
    // With `customer` forgotten, the latest form still there is `visit`, so a new listener gets
    // that one instead of nothing.
    transfer.dynamicEventsFormUpdate.subscribe(({ data }) => heard.push(data.form));
    expect(heard).toEqual([visit, visit]);
  });

  it('hand the last form to a later button, as long as the form is there', () => {
    const form = new FormGroup({});
    const listen = () => {
      const heard: unknown[] = [];
      transfer.dynamicEventsFormUpdate.subscribe(({ data }) => heard.push(data.form));
      return heard;
    };
    transfer.sendDynamicEvent(formUpdate(form));
    expect(listen()).toEqual([form]);
    // This group is as empty as the one that was sent, yet forgetting it changes nothing: the
    // object itself counts, not its content.
    transfer.forgetForm(new FormGroup({}));
    expect(listen()).toEqual([form]);
    transfer.forgetForm(form);
    expect(listen()).toEqual([]);
  });
});
