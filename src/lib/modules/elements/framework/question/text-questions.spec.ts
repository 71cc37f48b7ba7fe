/*
 * Checks two kinds of text question through what a user sees and does: labels, error messages,
 * keyboards, hidden text and line breaks. `show` puts one question into a form and returns its
 * field, `type` and `leave` act on that field by events, and `messages` reads the errors on the
 * screen. All of them work on one shared page, so something has to be shown before the others are
 * called. Timers are fake, because a field counts as left only after a timeout.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import type { FormGroup } from '@angular/forms';
import type { PageData } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { TestPage, useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { platform } from '#platform';

const KINDS = ['TextboxQuestion', 'LabelAndTextQuestion'];

describe('a text question', () => {
  const page = useTestPage();
  const originalEnvironment = EnvironmentLoader.env;

  beforeEach(() => {
    vi.useFakeTimers();
    // With `configDisplay` on, a settled question asks to be checked every time, which would hide
    // a change that it fails to notice. The copy leaves the original object as it was.
    EnvironmentLoader.env = { ...originalEnvironment, configDisplay: false };
    TestBed.inject(TranslateService).setTranslation('en', {
      hours: 'Hours',
      validation_required_error_message: 'Required value',
      validation_pattern_textbox_error_message: 'Invalid format',
      validation_minlength_error_message: 'Please give {{ params.requiredLength }} chars',
    });
  });
  // The environment hangs on a static property, which the test bed does not reset.
  afterEach(() => {
    vi.useRealTimers();
    EnvironmentLoader.env = originalEnvironment;
  });

  // `values` comes last, so a test can replace even the id and the key.
  const show = (name: string, values: object = {}) => {
    const question = { class: name, object: { id: 'question', key: 'hours', ...values } };
    page.show('Form', { elements: [question], usePageData: false });
    return findField();
  };
  const findField = () => page.find<HTMLInputElement>('input, textarea');
  // Replaces the whole text. Setting `value` from a script fires no event, so the field hears of
  // it only through the `input` event sent here.
  const type = (text: string) => {
    const field = findField();
    field.value = text;
    field.dispatchEvent(new InputEvent('input'));
    page.check();
  };
  // `touchWhenLeft` marks the control in a timeout of zero, so the clock has to move before the
  // check can show any error.
  const leave = () => {
    findField().dispatchEvent(new FocusEvent('blur'));
    vi.advanceTimersByTime(1);
    page.check();
  };
  const messages = () =>
    page.findAll('.error-message').map((element) => element.textContent.trim());

  it.each([
    { values: { label: 'hours' }, text: 'Hours' },
    { values: { label: 'hours', required: true }, text: 'Hours *' },
    { values: { required: true }, text: '' },
  ])('with $values is labelled "$text"', ({ values, text }) => {
    expect(show('TextboxQuestion', values).placeholder).toBe(text);
    // The page remembers only its latest fixture, so the first question is removed while it can
    // still be reached.
    page.leave();
    const field = show('LabelAndTextQuestion', values);
    expect(field.placeholder).toBe('');
    expect(field.labels?.[0].textContent.trim()).toBe(text);
  });

  // `field` is found before the language changes and read afterwards, so the same element has to
  // take the new text.
  it('follows a change of language', () => {
    const field = show('TextboxQuestion', { label: 'hours' });
    const translateService = TestBed.inject(TranslateService);
    translateService.setTranslation('fr', { hours: 'Heures' });
    translateService.use('fr');
    page.check();
    expect(field.placeholder).toBe('Heures');
  });

  // An empty value fails only the required check, since Angular lets it pass the pattern and the
  // minimum length. "ab" has letters and 2 of 3 characters, so it fails both of those; "12,5" has
  // 4 permitted characters and passes.
  it.each(KINDS)('tells what is wrong in the order of its checks (%s)', (name) => {
    const field = show(name, { type: 'number', minLength: 3, required: true });
    expect(messages()).toEqual([]);
    leave();
    expect(messages()).toEqual(['Required value']);
    expect(field.getAttribute('aria-describedby')).toBe(page.find('app-error-display-cmp').id);
    type('ab');
    expect(messages()).toEqual(['Invalid format', 'Please give 3 chars']);
    type('12,5');
    expect(messages()).toEqual([]);
    expect(field.hasAttribute('aria-describedby')).toBe(false);
  });

  // The position "elsewhere" stands for an unknown one: the box still marks the error, but no
  // message appears.
  it.each(
    KINDS.flatMap((name) => [
      { name, errorPosition: 'beforeOut', order: 'error box field' },
      { name, errorPosition: 'beforeIn', order: 'box error field' },
      { name, errorPosition: 'afterIn', order: 'box field error' },
      { name, errorPosition: 'afterOut', order: 'box field error' },
      { name, errorPosition: 'elsewhere', order: 'box field' },
    ]),
  )('shows its errors $errorPosition ($name)', ({ name, errorPosition, order }) => {
    show(name, {
      errorPosition,
      required: true,
      textStyle: 'field',
      containerStyle: 'frame',
      backgroundStyle: 'plain',
      backgroundStyleError: 'box',
    });
    expect(page.findAll('.frame > .plain .field')).toHaveLength(1);
    leave();
    // An element with neither class can only have matched as an error message. The query gives
    // document order, in which the box precedes the field that it contains.
    const nameOf = ({ classList }: HTMLElement) =>
      ['box', 'field'].find((each) => classList.contains(each)) ?? 'error';
    const shown = page.findAll('.frame .box, .frame .field, .frame .error-message');
    expect(shown.map(nameOf).join(' ')).toBe(order);
    // "afterIn" and "afterOut" give the same order, "box field error". Only the number of messages
    // inside the box tells them apart.
    const isInBox = errorPosition.endsWith('In');
    expect(page.findAll('.box .error-message')).toHaveLength(isInBox ? 1 : 0);
  });

  it.each(['mouseup', 'dragend'])(
    'waits with its errors until %s, since they move what is pressed',
    (end) => {
      show('TextboxQuestion', { required: true });
      // A press that has not ended holds back the touch, so the clock that `leave` moves finds
      // nothing to run.
      document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
      leave();
      expect(messages()).toEqual([]);
      document.dispatchEvent(new Event(end));
      // The end of the press only starts the timeout that touches the control, so the clock has to
      // move once more.
      vi.advanceTimersByTime(1);
      page.check();
      expect(messages()).toEqual(['Required value']);
    },
  );

  // The expected mode counts on a phone only; elsewhere the attribute has to be absent. A row
  // without `os` keeps the system of the device under test.
  it.each([
    { name: 'TextboxQuestion', values: { type: 'number' }, inputMode: 'tel' },
    { name: 'TextboxQuestion', values: { type: 'number' }, os: 'iOS', inputMode: null },
    { name: 'TextboxQuestion', values: { type: 'phone' }, os: 'iOS', inputMode: 'tel' },
    { name: 'TextboxQuestion', values: { keyboardType: 'email' }, inputMode: null },
    { name: 'LabelAndTextQuestion', values: { type: 'number' }, inputMode: null },
    { name: 'LabelAndTextQuestion', values: { keyboardType: 'email' }, inputMode: 'email' },
  ])(
    'asks a phone for the right keyboard ($name, $values, $os)',
    ({ name, values, os, inputMode }) => {
      // Read before the getter is replaced, so that the fake device differs from the real one in
      // nothing but `os`.
      const { description } = platform.device;
      const device = { ...description, os: os ?? description.os };
      vi.spyOn(platform.device, 'description', 'get').mockReturnValue(device);
      const field = show(name, values);
      expect(field.getAttribute('inputmode')).toBe(Config.IS_MOBILE_NATIVE ? inputMode : null);
    },
  );

  // The limit is given as a text, as the designer stores it. It reaches the field as an attribute,
  // so the property reads as the number 4.
  it.each(KINDS)('limits and hides what is typed (%s)', (name) => {
    const field = show(name, { secure: true, maxLength: '4' });
    expect(field).toMatchObject({ id: 'hours', type: 'password', maxLength: 4 });
  });

  it.each(KINDS)('keeps out of the log what is typed where it is hidden (%s)', (name) => {
    show(name, { secure: true });
    type('Workshop-1');
    expect(TypedSecrets.hideIn('typed Workshop-1')).toBe('typed ***');
    // The secrets are kept through the class and not through an injected service, so they are
    // dropped by hand.
    TypedSecrets.forget();
  });

  // "\r\n" counts as one break. An input shows it as a rare space and a textarea as "\n"; after
  // typing, both give "\n" back to the control, so no "\r" is left.
  it.each(KINDS)('keeps the line breaks of a text that somebody mends (%s)', (name) => {
    let form: FormGroup | undefined;
    TestBed.inject(TransferService).dynamicEventsFormUpdate.subscribe(
      ({ data }) => (form = data.form),
    );
    const formData = { formType: 'edit', baseDocument: { hours: 'Ring\r\nat the\nshop.' } };
    const question = { class: name, object: { id: 'question', key: 'hours' } };
    const pageData = { ...TestPage.pageData, entryData: { formData } } as PageData;
    page.show('Form', { elements: [question], usePageData: true }, { pageData });
    type(findField().value.replace('shop', 'back'));
    expect(form?.value).toEqual({ hours: 'Ring\nat the\nback.' });
  });

  it('stands alone only as a remark in a browser', () => {
    page.show('TextboxQuestion', { key: 'hours' });
    expect(page.text).toBe(Config.IS_WEB ? 'Question not in form' : '');
  });
});
