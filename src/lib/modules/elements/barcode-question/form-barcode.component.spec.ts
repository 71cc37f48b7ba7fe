import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';
import { useTestPlatform } from '../../../../platform/testing/test-platform';

useTestPlatform();
const page = useTestPage();

const question = (values: object = {}) => ({
  class: 'BarcodeQuestion',
  object: {
    id: 'Q',
    key: 'serial',
    button: { class: 'Button', object: { id: 'B', text: 'greeting' } },
    ...values,
  },
});

/** Has the run of the button scan a text. */
function scan(text: string | undefined, outcome = of({} as ActionsReport)): Context[] {
  const contexts: Context[] = [];
  vi.spyOn(TestBed.inject(ActionService), 'executeActions').mockImplementation((_, context) => {
    contexts.push(context as Context);
    Object.assign(context as Context, { barcodeData: { text, format: 'QR_CODE' } });
    return outcome;
  });
  page.find('button').click();
  return contexts;
}

it('fills its field with what its actions have scanned', () => {
  const form = openForm(page, [question()], { serial: 'typed' });
  expect(page.find('button').textContent.trim()).toBe('Hello');
  expect(scan('PUMP-1')).toMatchObject([
    {
      OriginElement: 'form-barcode',
      formFieldKeyToUpdate: 'serial',
      formData: { inProgressFormValue: { serial: 'typed' } },
    },
  ]);
  page.check();
  expect([form.value.serial, form.dirty]).toEqual(['PUMP-1', true]);
  expect(page.find<HTMLInputElement>('input').value).toBe('PUMP-1');
});

it.each([
  { values: { replaceSearchRegex: '^SN|-', replaceByText: '' }, kept: '471 1' },
  { values: { replaceSearchRegex: '\\d', replaceByText: 'x' }, kept: 'SN-xxx x' },
  { values: { replaceSearchRegex: '(' }, kept: 'SN-471 1' },
])('keeps $kept of a scanned text with $values', ({ values, kept }) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const form = openForm(page, [question(values)]);
  scan('SN-471 1');
  expect(form.value.serial).toBe(kept);
});

it('leaves what its actions have made of the code themselves', () => {
  const form = openForm(page, [question()]);
  const fill = defer(() => {
    form.controls['serial'].setValue('471');
    return of({} as ActionsReport);
  });
  scan('SN-471', fill);
  expect(form.value.serial).toBe('471');
});

it('stays as it was when nothing was scanned', () => {
  const form = openForm(page, [question()], { serial: 'typed' });
  scan(undefined);
  expect(form.value.serial).toBe('typed');
});

it('keeps the code when a later action fails', () => {
  const form = openForm(page, [question()]);
  const failure = throwError(() => new Error('late'));
  vi.useFakeTimers();
  scan('PUMP-1', failure);
  expect(form.value.serial).toBe('PUMP-1');
  expect(() => vi.runAllTimers()).toThrow('late');
  vi.useRealTimers();
});
