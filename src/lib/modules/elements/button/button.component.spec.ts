import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { EMPTY, Subject, config } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context, FormData, PageData } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import type { SubmittableControl } from '#lib/shared/utils/mark-form-group-submitted';

const actionList = { class: 'ActionList', object: { actions: [{ id: 'save' }] } };

const createForm = (name: string) =>
  new FormGroup({
    name: new FormControl(name, (control) => (control.value ? null : { empty: true })),
  });
const createFormData = (formId = 'form') =>
  ({ formId, baseDocument: { xxx_id: 1 } }) as unknown as FormData;

/** The messages that reach the application's error handling. */
const catchErrors = (): string[] => {
  const messages: string[] = [];
  const keep = (error: Error) => void messages.push(error.message);
  vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockImplementation(keep);
  config.onUnhandledError = keep;
  return messages;
};

const page = useTestPage();
let runs: { context: Context; report: Subject<ActionsReport> }[];

beforeEach(() => {
  vi.useFakeTimers();
  runs = [];
  vi.spyOn(TestBed.inject(ActionService), 'executeActions').mockImplementation((_, context) => {
    const report = new Subject<ActionsReport>();
    runs.push({ context: context as Context, report });
    return report;
  });
});

afterEach(() => {
  vi.useRealTimers();
  config.onUnhandledError = null;
});

const press = () => {
  page.find('button').click();
  page.check();
};
const wait = (time: number) => {
  vi.advanceTimersByTime(time);
  page.check();
};

describe('a button', () => {
  it('starts one run, and the next one only when that has reported', () => {
    page.show('Button', { actionList });
    press();
    wait(1000);
    press();
    expect(runs).toHaveLength(1);
    runs[0].report.next({} as ActionsReport);
    press();
    expect(runs).toHaveLength(2);
  });

  it('works again after a run that failed', () => {
    const errors = catchErrors();
    page.show('Button', { actionList });
    press();
    runs[0].report.error(new Error('no room'));
    wait(1);
    expect(errors).toEqual(['no room']);
    press();
    expect(runs).toHaveLength(2);
  });

  it('shows its tap style for a moment, and lets it appear before the actions run', () => {
    page.show('Button', { actionList, style: 'calm', tapStyle: 'pressed' });
    const isPressed = () => page.find('button').classList.contains('pressed');
    press();
    expect([runs.length, isPressed()]).toEqual([0, true]);
    wait(20);
    expect([runs.length, isPressed()]).toEqual([1, true]);
    wait(80);
    expect(isPressed()).toBe(false);
  });

  it('runs what was pressed although its page is left at once', () => {
    page.show('Button', { actionList, tapStyle: 'pressed' });
    press();
    page.leave();
    vi.runAllTimers();
    expect(runs).toHaveLength(1);
  });

  it('without actions can be pressed again at once', () => {
    page.show('Button');
    press();
    expect(page.find('button').getAttribute('aria-disabled')).toBeNull();
    expect(runs).toEqual([]);
  });

  it('hands on the document of its row, and the form as it is', () => {
    const form = createForm('');
    const formData = createFormData();
    const entryData = { formData: { baseDocument: { xxx_id: 2 } } };
    const pageData: PageData = {
      currentRoute: 'visits',
      entryData,
      flowData: {},
      document: { name: 'Bakery' },
    };
    page.show('Button', { actionList }, { pageData, form, formData });
    press();
    expect(runs[0].context).toMatchObject({
      currentRoute: 'visits',
      previousPageEntryData: entryData,
      OriginElement: 'button',
      selectedDocument: { name: 'Bakery' },
    });
    expect(runs[0].context.formData).toBe(formData);
    expect(formData).toMatchObject({
      formInvalid: false,
      inProgressFormValue: { name: '' },
      baseDocument: { xxx_id: 2 },
    });
  });

  it('shows its elements in their order in place of its text, and is pressed through them', () => {
    const label = (text: string, order: number) => ({
      class: 'Label',
      object: { id: text, text, order },
    });
    page.show('Button', { actionList, text: 'greeting', elements: [label('b', 2), label('a', 1)] });
    expect(page.getLabels()).toEqual(['a', 'b']);
    page.find('app-label-cmp').click();
    expect(runs).toHaveLength(1);
  });
});

describe('a submit button', () => {
  const isMarked = (form: FormGroup) => (form.controls['name'] as SubmittableControl).submitted;
  const announce = (formId: string, name = 'Bakery') => {
    const form = createForm(name);
    TestBed.inject(TransferService).sendDynamicEvent({
      type: 'FormUpdate',
      data: { formId, form, formData: createFormData(formId) },
    });
    return form;
  };

  it.each([
    { name: 'Bakery', executeActionsForInvalidForm: false, formInvalid: [false] },
    { name: '', executeActionsForInvalidForm: false, formInvalid: [] },
    { name: '', executeActionsForInvalidForm: true, formInvalid: [true] },
  ])('checks the form around it: %j', ({ name, executeActionsForInvalidForm, formInvalid }) => {
    const form = createForm(name);
    const values = { actionList, executeActionsForInvalidForm };
    page.show('SubmitButton', values, { form, formData: createFormData() });
    press();
    press();
    expect(isMarked(form)).toBe(true);
    expect(runs.map(({ context }) => context.formData?.formInvalid)).toEqual(formInvalid);
  });

  it('keeps its form when the container has none any more', () => {
    const formData = createFormData();
    page.show('SubmitButton', { actionList }, { form: createForm('Bakery'), formData });
    page.set({ form: undefined, formData: undefined });
    press();
    expect(runs[0].context).toMatchObject({
      OriginElement: 'SubmittButton',
      formData: { baseDocument: { xxx_id: 1 } },
      selectedDocument: undefined,
    });
  });

  it('takes the form that it names, also one that was there before it', () => {
    const form = announce('visit');
    page.show('SubmitButton', { actionList, useSpecificFormId: 'visit' });
    announce('customer', '');
    press();
    expect(isMarked(form)).toBe(true);
    expect(runs[0].context.formData?.formId).toBe('visit');
    // It was hidden and is shown again.
    TestBed.inject(TransferService).forgetForm(form);
    const shownAgain = announce('visit');
    runs[0].report.next({} as ActionsReport);
    press();
    expect(isMarked(shownAgain)).toBe(true);
    expect(runs).toHaveLength(2);
  });

  it('that takes any form refuses a second one, and goes on with the first', () => {
    const errors = catchErrors();
    page.show('SubmitButton', { actionList, useSpecificFormId: 'all' });
    announce('visit');
    announce('customer');
    press();
    vi.runAllTimers();
    expect(errors).toEqual(['More than one form is avaible for the submit button']);
    expect(runs[0].context.formData?.formId).toBe('visit');
  });

  it('without a form says so', () => {
    const errors = catchErrors();
    page.show('SubmitButton', { actionList });
    const toast = { execute: vi.fn(() => EMPTY) };
    vi.spyOn(StaticDecoder, 'createClass').mockReturnValueOnce(toast as never);
    press();
    wait(1);
    expect(toast.execute).toHaveBeenCalledOnce();
    expect(errors).toEqual(['form is not defined, button is maybe not in form ?']);
  });

  it('waits for the document of its form', () => {
    const form = createForm('Bakery');
    page.show('SubmitButton', { actionList }, { form });
    press();
    expect(runs).toEqual([]);
    page.set({ formData: createFormData() });
    press();
    expect(runs).toHaveLength(1);
  });

  it('brings the first question that needs something into view and focus', () => {
    const question = (key: string, order: number, required = true) => ({
      class: 'TextboxQuestion',
      object: { id: key, key, order, required },
    });
    const button = { class: 'SubmitButton', object: { id: 'save', actionList, order: 9 } };
    const elements = [button, question('b', 3), question('a', 2), question('free', 1, false)];
    const scrollIntoView = vi.fn();
    HTMLElement.prototype.scrollIntoView = scrollIntoView;
    page.show('Form', { elements, usePageData: false });
    press();
    expect(document.activeElement?.id).toBe('a');
    expect(scrollIntoView.mock.contexts).toEqual([document.activeElement]);
    expect(runs).toEqual([]);
  });
});
