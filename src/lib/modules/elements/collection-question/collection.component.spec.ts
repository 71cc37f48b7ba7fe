/*
 * Opens forms that hold a collection, works its buttons and fields as a user would, and checks
 * both what the form holds and whether it is valid. Some tests read form.value, others
 * getFormValue, which also returns what a row has stored without showing it. Timers are faked, so
 * each action has to settle before its result is read.
 */
import { getFormValue } from '#lib/elements/framework/form-value';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';
import { Config } from '#lib/shared/config';

const piece = (name: string, object: object) => ({ class: name, object });
const text = (key: string, values: object = {}) =>
  piece('TextboxQuestion', { id: `${key}-id`, key, label: key, ...values });
/**
 * The values of a test are spread last and so replace these defaults, for example to give other
 * elements or to leave out the add button.
 */
const collection = (values: object = {}) =>
  piece('Collection', {
    id: 'rows-id',
    key: 'rows',
    elements: [text('name')],
    addButton: true,
    addButtonText: 'Add',
    removeButton: true,
    removeButtonText: 'Remove',
    ...values,
  });

describe('a collection', () => {
  const page = useTestPage();

  beforeEach(() => {
    vi.useFakeTimers();
    // Adding a row scrolls to it from a timer. The mock lets that call succeed even where the DOM
    // of the tests does not implement it.
    Element.prototype.scrollIntoView = vi.fn();
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  // Runs the timers that are due within 10 ms, with the promises between them, and only then
  // updates the page, so that it shows their results.
  const settle = async () => {
    await vi.advanceTimersByTimeAsync(10);
    page.check();
  };
  const open = async (elements: object[], document?: Record<string, unknown>) => {
    const form = openForm(page, elements, document);
    await settle();
    return form;
  };
  // The index counts only the buttons with this exact text: press('Remove', 1) takes the second
  // "Remove" on the page, whatever other buttons stand between.
  const press = async (name: string, index = 0) => {
    const buttons = page.findAll('button').filter((button) => button.textContent.trim() === name);
    buttons[index].click();
    page.check();
    await settle();
  };
  // The index counts the fields of all rows together. It equals the number of the row only while
  // each row shows a single field. Setting the value fires no event, hence the explicit one.
  const type = async (value: string, index: number) => {
    const field = page.findAll('.app-entry :is(input, textarea)')[index] as HTMLInputElement;
    field.value = value;
    field.dispatchEvent(new InputEvent('input'));
    await settle();
  };

  it('inside a grid keeps the stored rows in their order while others come and go', async () => {
    const rows = ['first', 'second', 'third'].map((name) => ({ name }));
    const form = await open([piece('GridContainer', { elements: [collection()] })], { rows });
    // Removing index 1 leaves first and third, and the added row comes at index 2, which is where
    // the next text is typed.
    await press('Remove', 1);
    await press('Add');
    await type('new', 2);
    expect(form.value).toEqual({ rows: [{ name: 'first' }, { name: 'third' }, { name: 'new' }] });
    expect(form.dirty).toBe(true);
  });

  it('keeps what its rows have stored besides the answers that they show', async () => {
    const hidden = text('hidden', { dynamicCondition: 'false' });
    const rows = ['first', 'second'].map((name) => ({ id: `${name}-id`, name, hidden: 'stored' }));
    const form = await open([collection({ elements: [text('name'), hidden] })], { rows });
    expect(getFormValue(form)).toEqual({ rows });
    await press('Remove', 0);
    await press('Add');
    await type('changed', 0);
    await type('new', 1);
    // The remaining row keeps its id and its hidden value although only the name was edited. The
    // added row has nothing stored, so it holds just its name.
    expect(getFormValue(form)).toEqual({
      rows: [{ id: 'second-id', name: 'changed', hidden: 'stored' }, { name: 'new' }],
    });
  });

  it('asks for nothing in a part of the form that was never shown', async () => {
    const part = (list: object, dynamicCondition: string | null) =>
      piece('GroupContainer', { elements: [list], dynamicCondition });
    const list = collection({ elements: [text('name', { required: true })], required: true });
    // Each list breaks a different rule once it is shown: the empty one the required collection,
    // the one with an empty row the required name. Hidden, both must leave the form valid and
    // still keep their rows.
    for (const rows of [[], [{}]]) {
      const hidden = await open([text('other'), part(list, 'false')], { rows });
      expect(hidden).toMatchObject({
        valid: true,
        value: { rows: rows.map(() => ({ name: '' })) },
      });
      const shown = await open([text('other'), part(list, null)], { rows });
      expect(shown.valid).toBe(false);
    }
  });

  it('is stored with its rows while they ask nothing', async () => {
    const hidden = text('hidden', { dynamicCondition: 'false' });
    const rows = ['first', 'second'].map((name) => ({ hidden: name }));
    const form = await open([text('other'), collection({ elements: [hidden] })], { rows });
    await press('Remove', 0);
    expect(getFormValue(form)).toEqual({ other: '', rows: [{ hidden: 'second' }] });
  });

  it.each(['first', 'last'])(
    'is stored as a whole as the %s of two that take turns',
    async (place) => {
      // Both collections have the key "rows", and the second is never shown. Reversing the list
      // puts the hidden one first, so the stored rows must survive in either order.
      const lists = [collection(), collection({ dynamicCondition: 'false' })];
      const rows = [{ id: 'first-id', name: 'first' }];
      const form = await open(place === 'first' ? lists : lists.reverse(), { rows });
      expect(getFormValue(form)).toEqual({ rows });
    },
  );

  // On the same line each element of a row has its own button: two rows with a text box and a
  // label make 4. Below the elements there is one for each row, which makes 2.
  it.each([
    { removeButtonSameLine: true, removeButton: true, buttons: 4 },
    { removeButtonSameLine: true, removeButton: false, buttons: 0 },
    { removeButtonSameLine: false, removeButton: true, buttons: 2 },
  ])(
    'has $buttons buttons for two rows with $removeButtonSameLine, $removeButton',
    async (test) => {
      const elements = [text('name'), piece('Label', { id: 'label-id', text: 'greeting' })];
      await open([collection({ ...test, elements, addButton: false })], { rows: [{}, {}] });
      expect(page.findAll('button')).toHaveLength(test.buttons);
      // The styles of projects know the lines of a browser by these classes.
      const isBrowserLine = Config.IS_WEB && test.removeButtonSameLine;
      expect(page.findAll('.row > .web-btn.btn')).toHaveLength(isBrowserLine ? test.buttons : 0);
      expect(page.getLabels()).toEqual(['Hello', 'Hello']);
    },
  );

  it.each(['', null, { name: 'a record' }])('takes %j for an empty list', async (rows) => {
    const form = await open([text('other'), collection()], { other: 'stored', rows });
    expect(form.value).toEqual({ other: 'stored', rows: [] });
  });

  it('asks nothing of a question that a row hides, also when the list returns', async () => {
    const condition = (key: string) => ({
      dynamicCondition: `globalForm.value.${key} === 'yes'`,
      checkConditionOnlyOnce: false,
    });
    // No question has the key "never", so this condition stays false and the required question
    // must not make its row invalid.
    const hidden = text('hidden', { required: true, ...condition('never') });
    const list = collection({ elements: [text('name'), hidden], ...condition('shown') });
    const form = await open([text('shown'), list], { shown: 'yes', rows: [{ name: 'a' }] });
    expect(form.value).toEqual({ shown: 'yes', rows: [{ name: 'a' }] });
    // The collection goes away with "no" and comes back with "yes". Its conditions are evaluated
    // again because checkConditionOnlyOnce is false.
    for (const shown of ['no', 'yes']) {
      form.patchValue({ shown });
      await settle();
      page.check();
      await settle();
    }
    expect(form.value).toEqual({ shown: 'yes', rows: [{ name: 'a' }] });
    expect(form.valid).toBe(true);
  });
});
