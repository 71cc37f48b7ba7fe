/*
 * Checks when an element is on the page and when it is asked again. Each test shows elements
 * through the test page, changes a form, the page data or nothing, sends an event where needed,
 * and then looks at the DOM or at calls of the evaluation and error services.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { of } from 'rxjs';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';

const label = (id: string, values: object = {}) => ({
  class: 'Label',
  object: { id, text: id, ...values },
});

describe('an element', () => {
  const page = useTestPage();
  const isShown = () => page.findAll('app-label-cmp').length > 0;
  // The event only makes conditions and texts be evaluated again. The DOM follows in the check
  // after it.
  const sendEvent = () => {
    TestBed.inject(TransferService).sendDynamicEvent({ type: 'UpdateElementsDisplay' });
    page.check();
  };

  // A run tests one column, by `Config.IS_WEB`. The string "false" and the number 1 show an
  // element in a browser but not on a phone. `rxjs.NEVER` gives no answer, so the element keeps
  // the false that it starts with.
  it.each([
    { condition: null, web: true, phone: true },
    { condition: '', web: true, phone: true },
    { condition: 'true', web: true, phone: true },
    { condition: '"true"', web: true, phone: true },
    { condition: 'false', web: false, phone: false },
    { condition: 'null', web: false, phone: false },
    { condition: '"false"', web: true, phone: false },
    { condition: '1', web: true, phone: false },
    { condition: 'nobody.knows.this', web: true, phone: false },
    { condition: 'rxjs.NEVER', web: false, phone: false },
  ])('with the condition $condition shows in a browser: $web, on a phone: $phone', (expected) => {
    vi.spyOn(console, 'error').mockReturnValue();
    page.show('Label', { dynamicCondition: expected.condition });
    expect(isShown()).toBe(Config.IS_WEB ? expected.web : expected.phone);
  });

  it('asks for its condition once, unless it wants to follow events and its form', () => {
    const form = new FormGroup({ count: new FormControl(0) });
    const values = { dynamicCondition: 'globalForm.value.count > 0' };
    const type = (count: number) => {
      form.setValue({ count });
      page.check();
    };
    // Here neither the form nor events trigger the condition, so the answer for a count of 0
    // stands although the count becomes 1.
    page.show('Label', values, { form });
    type(1);
    sendEvent();
    expect(isShown()).toBe(false);

    // The form still holds 1 from before, so the first answer is already true.
    page.show('Label', { ...values, checkConditionOnlyOnce: false }, { form });
    expect(isShown()).toBe(true);
    type(0);
    expect(isShown()).toBe(false);
    // Without `emitEvent` the form reports no change, so only the event can bring the element
    // back.
    form.setValue({ count: 2 }, { emitEvent: false });
    sendEvent();
    expect(isShown()).toBe(true);
  });

  it('asks for its condition again after its stream has failed', () => {
    const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const form = new FormGroup({ isKnown: new FormControl(false) });
    // The failure must end only this one evaluation. If it ended the whole watch, the later change
    // of the form would no longer be heard.
    const dynamicCondition = 'globalForm.value.isKnown ? true : rxjs.throwError(() => "lost")';
    page.show('Label', { dynamicCondition, checkConditionOnlyOnce: false }, { form });
    expect(isShown()).toBe(false);
    expect(handleError).toHaveBeenCalledExactlyOnceWith('lost');
    form.setValue({ isKnown: true });
    page.check();
    expect(isShown()).toBe(true);
  });

  it('stays in place while its condition gives the same value, and is new after it was hidden', () => {
    const pageData = { currentRoute: 'home', entryData: { visible: true }, flowData: {} };
    const dynamicCondition = 'pageData.entryData.visible';
    page.show('Label', { dynamicCondition, checkConditionOnlyOnce: false }, { pageData });
    const shown = page.find('app-label-cmp');
    sendEvent();
    // An equal answer must not build the block again: the very same DOM node stays.
    expect(page.find('app-label-cmp')).toBe(shown);

    // The object is changed in place, which tells the element nothing. The event makes the
    // condition read it again.
    pageData.entryData.visible = false;
    sendEvent();
    expect(page.element.childElementCount).toBe(0);
    pageData.entryData.visible = true;
    sendEvent();
    expect(page.find('app-label-cmp')).not.toBe(shown);
  });

  it('asks nothing once it has left the page', () => {
    const form = new FormGroup({});
    page.show('Label', { dynamicCondition: 'true', checkConditionOnlyOnce: false }, { form });
    // The spy comes after the element is shown, so the first evaluation does not count.
    const evaluate = vi.spyOn(TestBed.inject(EvalService), 'getValue');
    page.leave();
    sendEvent();
    // This emits `valueChanges` even though no value changed, so it would reach a subscription
    // that was left behind.
    form.updateValueAndValidity();
    expect(evaluate).not.toHaveBeenCalled();
  });

  it('updates once on each event, however often the page shows it', () => {
    vi.spyOn(console, 'log').mockReturnValue();
    const evaluate = vi.spyOn(TestBed.inject(EvalService), 'getValue').mockReturnValue(of('text'));
    page.show('CollectionContainer', {
      repeatNumber: 3,
      elements: [label('count', { evalText: 'now', updateOnEvent: true })],
    });
    // Forgets the calls made while the page opened, but keeps the mocked result.
    evaluate.mockClear();
    sendEvent();
    // Three copies with one evaluation each make 3. If the signal of each host reached each copy,
    // there would be 9.
    expect(evaluate).toHaveBeenCalledTimes(3);
  });

  it('that fails leaves the others on the page, and its error to the application', () => {
    const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const broken = label('broken', { subTexts: ['no piece'] });
    page.show('GroupContainer', { elements: [label('before'), broken, label('after')] });
    // Another check must not try the broken element again. Its host still counts it as shown after
    // the failure, so the error is handled once.
    page.check();
    expect(page.getLabels()).toEqual(['before', 'after']);
    expect(handleError).toHaveBeenCalledOnce();
  });
});
