/*
 * Tests the basic list from its reads to its rows, taps and events. The store and the action
 * service are replaced before each test: a read is recorded in `reads` and answered by what
 * `answer` holds at that moment, and a run of actions is recorded in `runs` without being carried
 * out. A test therefore sets `answer` before it calls `show` or `reload`. Fake timers stand in for
 * the clock, and these helpers check the page at their end, so assertions see the new state.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, Subject, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { Context } from '#lib/config-forms/definitions/context';
import type { DocumentFilter, StoredDocument } from '#lib/documents/document-types';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import type { DialogChoice } from '#lib/elements/dialog-choice/dialog-choice.definition';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { PressActionService } from '#lib/elements/press-action/press-action.service';
import { Config } from '#lib/shared/config';
import { AccessStoreService } from '#lib/storage/store/access-store.service';

/**
 * Writes a config piece as a class name with its values, so that pieces can be nested in one
 * another.
 */
const piece = (name: string, object: object) => ({ class: name, object });
const label = piece('Label', { id: 'name', evalText: 'pageData.document.name' });
const button = piece('Button', {
  id: 'finish',
  text: 'Finish',
  actionList: piece('ActionList', { actions: [{ id: 'finish' }] }),
});
const press = (id: string) => piece('PressAction', { type: 'action', actions: [{ id }] });

describe('a list', () => {
  const page = useTestPage();
  let reads: { table: string; filters: DocumentFilter[] }[];
  let answer: () => Observable<StoredDocument[]>;
  let runs: { action: string; context: Context }[];

  beforeEach(() => {
    vi.useFakeTimers();
    reads = [];
    // Bakery gets id 1 and School id 2, and the list is expected to show them the other way round.
    answer = () => of(createDocuments('Bakery', 'School'));
    vi.spyOn(TestBed.inject(AccessStoreService), 'getDocumentsOrFail').mockImplementation(
      (table, filters) => {
        reads.push({ table, filters });
        return answer();
      },
    );
    runs = [];
    vi.spyOn(TestBed.inject(ActionService), 'executeActions').mockImplementation(
      (actions, context) => {
        runs.push({ action: actions.map(({ id }) => id).join(), context: context as Context });
        // Neither emits nor completes, so the actions count as started but not as done.
        return NEVER;
      },
    );
  });

  afterEach(() => vi.useRealTimers());

  const show = (values: object = {}) => {
    // `values` comes last, so a test can replace each of the defaults, the elements included.
    page.show('ListBasic', { id: 'visits', database: 'visit', elements: [label], ...values });
    // Under fake timers, whatever the list puts off runs only when the clock is moved on.
    wait(10);
  };
  const wait = (time: number) => {
    vi.advanceTimersByTime(time);
    page.check();
  };
  const reload = (data?: Extract<DynamicEvent, { type: 'ReloadList' }>['data']) => {
    // The cast lets a test send the event without `data`, which the type of the event does not
    // provide for.
    TestBed.inject(TransferService).sendDynamicEvent({ type: 'ReloadList', data } as DynamicEvent);
    page.check();
  };
  const names = () => page.findAll('app-label-cmp').map((element) => element.textContent.trim());

  it('has its rows as children, as the styles of projects expect', () => {
    show();
    const rows = page.findAll('[role=listitem]');
    // Without rows the comparison below would hold as well, two empty arrays being equal.
    expect(rows.length).toBeGreaterThan(1);
    expect(rows.map((row) => row.parentElement?.role)).toEqual(rows.map(() => 'list'));
  });

  it('shows the newest document first', () => {
    show();
    expect(names()).toEqual(['School', 'Bakery']);
  });

  it('tells those who listen when there are more or fewer rows, but not at first', () => {
    // The loads bring 0, 1, 2 and again 2 documents. The first stays silent because there is no
    // earlier count to differ from, and after the last the message still stands.
    const heard = [[], ['School'], ['School', 'Bakery'], ['School', 'Mill']].map((hits, index) => {
      answer = () => of(createDocuments(...hits));
      if (index === 0) {
        show();
      } else {
        reload();
      }
      return page.find('app-row-count').textContent;
    });
    expect(heard).toEqual(['', 'list_count', 'list_count', 'list_count']);
    answer = () => of([]);
    reload();
    expect(page.find('[role=status]').textContent).toBe('list_empty');
  });

  it('runs the actions of a tap for the document of its row', () => {
    show({ tapAction: press('open') });
    // The newest document is on top, so index 1 is the row of Bakery.
    page.findAll('app-label-cmp')[1].click();
    expect(runs).toMatchObject([
      {
        action: 'open',
        context: {
          currentRoute: 'home',
          OriginElement: 'list',
          selectedDocument: { name: 'Bakery' },
        },
      },
    ]);
  });

  it('offers each row as a control that is called like what the row shows', () => {
    show({ tapAction: press('open'), elements: [label, button] });
    const control = page.find('[aria-label="School"]');
    control.click();
    expect(control.tagName).toBe('BUTTON');
    // HTML does not allow a button inside a button, so the control must not enclose the one in the
    // row.
    expect(control.querySelector('button')).toBeNull();
    expect(runs.map(({ action }) => action)).toEqual(['open']);

    // The text of a button does not serve as the name of its row, so a row with nothing else gets
    // the general one.
    show({ tapAction: press('open'), elements: [button] });
    expect(page.find('.app-tap').getAttribute('aria-label')).toBe('list_open');
  });

  it('leaves a tap to the button in the row, and answers again when that is over', () => {
    show({ tapAction: press('open'), elements: [label, button] });
    // The taps fall at 0, 150 and 250 ms. Of these three, two may lead to a run: the button's own
    // and one `open` of the row.
    page.find('[id="finish"] button').click();
    wait(150);
    page.find('app-label-cmp').click();
    wait(100);
    page.find('app-label-cmp').click();
    expect(runs.map(({ action }) => action)).toEqual(['finish', 'open']);
    expect(runs[0].context.selectedDocument).toMatchObject({ name: 'School' });
  });

  it.each([
    { holds: 'a text', elements: [], target: '[id="finish"] button' },
    { holds: 'elements', elements: [label], target: '[id="finish"] app-label-cmp' },
  ])('leaves a tap to a button with $holds that is gone then', ({ elements, target }) => {
    // A clone, because the values written into it below would otherwise stay in the `button` that
    // other tests share.
    const openButton = structuredClone(button);
    Object.assign(openButton.object, {
      elements,
      dynamicCondition: '!pageData.document.isDone',
      checkConditionOnlyOnce: false,
    });
    vi.mocked(TestBed.inject(ActionService).executeActions).mockImplementation(
      (actions, context) => {
        runs.push({ action: actions.map(({ id }) => id).join(), context: context as Context });
        // Marks the document as done and updates the display at once, so the button disappears
        // while its click is still being handled. The row must not take that click for its own.
        Object.assign((context as Context).selectedDocument ?? {}, { isDone: true });
        TestBed.inject(TransferService).sendDynamicEvent({ type: 'UpdateElementsDisplay' });
        page.check();
        return NEVER;
      },
    );
    show({ tapAction: press('open'), elements: [label, openButton] });
    page.find(target).click();
    // Of the two rows only the tapped one lost its button.
    expect(page.findAll('[id="finish"] button')).toHaveLength(1);
    expect(runs.map(({ action }) => action)).toEqual(['finish']);
  });

  it('asks once on a long press, and runs each choice with a context of its own', () => {
    // The dialog counts as open until this stream completes, so the second press before that must
    // not open another.
    const choices = new Subject<DialogChoice[]>();
    const openDialog = vi
      .spyOn(TestBed.inject(PressActionService), 'openDialog')
      .mockReturnValue(choices);
    show({ longPressAction: piece('PressAction', { type: 'dialog' }) });
    const askForMore = () => page.find('button').click();
    askForMore();
    askForMore();
    const toChoice = (id: string) => ({ actionList: { actions: [{ id }] } }) as DialogChoice;
    // Both choices arrive in one value, and each is run, in their order.
    choices.next([toChoice('edit'), toChoice('copy')]);
    choices.complete();
    expect(openDialog).toHaveBeenCalledOnce();
    expect(runs.map(({ action }) => action)).toEqual(['edit', 'copy']);
    // With a shared context, what one choice writes into it would reach the other.
    expect(runs[0].context).not.toBe(runs[1].context);
    askForMore();
    expect(openDialog).toHaveBeenCalledTimes(2);
  });

  it('does not take a press action of unknown type for one', () => {
    show({ tapAction: piece('PressAction', { type: 'link' }) });
    const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    page.find('app-label-cmp').click();
    expect(runs).toEqual([]);
    // On the web the unknown type is reported to the error handler, on a phone nothing is. In
    // neither case does an action run.
    expect(handleError.mock.calls.map(([error]) => error.message)).toEqual(
      Config.IS_WEB ? ['action type should be "action" or "dialog", not link'] : [],
    );
  });

  // `loads` includes the read of `show`, so 2 means that the event was obeyed. Only a `listId`
  // that names another list keeps this one from reading; an absent or empty one does not.
  it.each([
    { event: 'for every list', data: {}, loads: 2 },
    { event: 'for no list in particular', data: { listId: '' }, loads: 2 },
    { event: 'for this list', data: { listId: 'visits' }, loads: 2 },
    { event: 'of an expression without data', data: undefined, loads: 2 },
    { event: 'for another list', data: { listId: 'customers' }, loads: 1 },
  ])('reads its rows again on an event $event: $loads reads', ({ data, loads }) => {
    show();
    reload(data);
    expect(reads).toHaveLength(loads);
  });

  it('adds the filters of an event to its own for one load', () => {
    const own = { key: 'state', value: 'open' };
    const extra = { key: 'name', value: 'ba', valueAsLike: true };
    show({ filters: [piece('Filter', own)] });
    reload({ filters: [extra as never] });
    reload({});
    // The reads belong to `show`, to the event with a filter and to the event without. The extra
    // filter is missing from the third, so the list must not keep it among its own.
    expect(reads.map(({ filters }) => filters)).toMatchObject([[own], [own, extra], [own]]);
    expect(reads.map(({ filters }) => filters.length)).toEqual([1, 2, 1]);
  });

  it('keeps its rows until the newest load is there, whatever older ones still bring', () => {
    show();
    // Two loads are open at once, and the newer one answers first. Garage, from the older load,
    // comes too late and must not replace Harbour.
    const loads = [new Subject<StoredDocument[]>(), new Subject<StoredDocument[]>()];
    let load = 0;
    answer = () => loads[load++];
    reload({});
    reload({});
    expect(names()).toEqual(['School', 'Bakery']);
    loads[1].next(createDocuments('Harbour'));
    loads[0].next(createDocuments('Garage'));
    page.check();
    expect(names()).toEqual(['Harbour']);
  });

  it('keeps the rows themselves when it is read again, so that no press under way is lost', () => {
    show({ tapAction: press('open') });
    const rows = page.findAll('.list-row');
    // Here `label` is the element in the first row and hides the piece of that name above.
    const [label] = page.findAll('app-label-cmp');
    reload({});
    expect(page.findAll('.list-row')).toEqual(rows);
    // The row stays while its content is built anew, so the old label has left the page.
    expect(label.isConnected).toBe(false);
  });

  it('keeps the focus on a button that is pressed while its row changes', () => {
    show({ elements: [label, button] });
    // An element can take the focus only while it stands in the document.
    document.body.append(page.element);
    const pressed = page.find('[id="finish"] button');
    pressed.focus();
    // The document with id 2 was School and is now University, so the content of the top row
    // changes under the focused button.
    answer = () => of(createDocuments('Bakery', 'University'));
    reload({});
    TestBed.tick();
    expect(pressed.isConnected).toBe(false);
    // The pressed button is gone, so the focus is looked for anywhere in the row that replaced its
    // content.
    expect(document.activeElement?.closest('app-list-basic-template-cmp')?.textContent).toContain(
      'University',
    );
  });

  it('keeps the room of its rows while the page that was returned to reads them', () => {
    // Every element reports this height, and the list has to reserve the same 240 pixels when the
    // page is shown again.
    vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(240);
    const getRoom = () => page.find('app-list-basic-cmp').style.minHeight;
    show();
    expect(getRoom()).toBe('');
    page.leave();
    const load = new Subject<StoredDocument[]>();
    // This load stays open, so the reserved room can be seen before the rows arrive and is given
    // up afterwards.
    answer = () => load;
    show();
    expect(getRoom()).toBe('240px');
    load.next(createDocuments('Harbour'));
    page.check();
    expect(getRoom()).toBe('');
  });

  it.each([
    { state: 'while it loads', read: NEVER, notice: 'list_loading' },
    { state: 'when there are no documents', read: of([]), notice: 'list_empty' },
    {
      state: 'when the read fails',
      read: throwError(() => new Error('disk I/O error')),
      notice: 'list_failed',
    },
  ])('says why it is empty $state', ({ read, notice }) => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    answer = () => read;
    show();
    expect(page.text).toBe(notice);
  });

  describe('of many documents', () => {
    // Named 0 to 199 in the order of their ids, so the list begins with 199 and ends with 0.
    const documents = createDocuments(...Array.from({ length: 200 }, (_, index) => `${index}`));
    const findRows = () => page.findAll('app-list-basic-template-cmp');
    let tell: (changes: { target: Element; isIntersecting: boolean }[]) => void;

    beforeEach(() => {
      // A plain function and not an arrow, because it is called with `new`, and the object it
      // returns takes the place of the instance. Nothing is reported until a test calls `tell`.
      vi.stubGlobal('IntersectionObserver', function (callback: typeof tell) {
        tell = callback;
        return { observe: vi.fn(), unobserve: vi.fn(), disconnect: vi.fn() };
      });
      // Puts the rows one below the other, 60 pixels each: row 10 starts at 600. An element that
      // is no row has index -1 and so lies at -60.
      vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (
        this: Element,
      ) {
        return new DOMRect(0, findRows().indexOf(this as HTMLElement) * 60, 300, 60);
      });
      // A new array for each read, so that sorting it in place would not disturb `documents`.
      answer = () => of([...documents]);
      show();
    });

    afterEach(() => vi.unstubAllGlobals());

    it('builds the rows that are seen, and keeps them', () => {
      expect(names().length).toBeLessThan(50);
      expect(names().slice(0, 12).join()).toBe('199,198,197,196,195,194,193,192,191,190,189,188');
      const lastRow = findRows()[199];
      // The last row is reported as seen and then as out of sight, and its content has to stay
      // after the second report.
      for (const isIntersecting of [true, false]) {
        tell([{ target: lastRow, isIntersecting }]);
        page.check();
        expect(lastRow.textContent.trim()).toBe('0');
      }
    });

    it('shows at once what a filter brings to the top', () => {
      // Document 3 stood at index 196, far below the top. Now it is the only row, and has to
      // appear without a report from the observer.
      answer = () => of([documents[3]]);
      reload({});
      expect(names()).toEqual(['3']);
    });
  });
});

/**
 * Ids count up from 1 in the order of the names and the time of the last update is the same for
 * all, so the last name passes for the newest.
 */
function createDocuments(...names: string[]): StoredDocument[] {
  return names.map((name, index) => ({
    xxx_id: index + 1,
    xxx_table: 'visit',
    xxx_last_update: 0,
    xxx_deleted: 0,
    name,
  }));
}
