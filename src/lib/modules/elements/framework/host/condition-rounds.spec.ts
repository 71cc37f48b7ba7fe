/*
 * Puts forms on a page whose conditions can change their own answers, and checks that the page
 * comes to rest. One test follows known loops to their end and past the next input; the other
 * times the page after inputs to generated forms.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

/** Five hundred passed, which take a while. */
const FORMS = 40;

const question = (key: string, dynamicCondition: string, values: object = {}) => ({
  class: 'TextboxQuestion',
  object: { id: `${key}-id`, key, dynamicCondition, checkConditionOnlyOnce: false, ...values },
});

describe('conditions that answer each other', () => {
  const page = useTestPage();
  /** Lets the form and the screen follow each other. */
  const settle = async () => {
    // A check can change the form, which can ask a condition again, so one turn may not be enough.
    for (let turn = 0; turn < 5; turn++) {
      await new Promise((resolve) => setTimeout(resolve));
      page.check();
    }
  };
  const getFields = () => page.findAll('input, textarea') as HTMLInputElement[];

  it.each([
    { name: 'one without the other', a: '!globalForm.value.b', b: '!globalForm.value.a', left: 2 },
    { name: 'one when the rest is valid', a: '', b: 'globalForm.valid', left: 3 },
    { name: 'one after all', a: '', b: 'Object.values(globalForm.value).every(Boolean)', left: 2 },
  ])('leave the page alive, and each question on it: $name', async ({ a, b, left }) => {
    const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    // With an empty condition for `a`, `b` starts empty. In the second case the required, empty
    // `b` makes the form invalid, which hides it, which makes the form valid and shows it again.
    const baseDocument = { name: 'Ann', a: '1', b: a && '2' };
    const formData = { formType: 'edit', baseDocument } as const;
    const elements = [question('name', ''), question('a', a), question('b', b, { required: true })];
    const pageData = { currentRoute: 'person', entryData: { formData }, flowData: {} };
    page.show('Form', { usePageData: true, elements }, { pageData });
    await settle();
    expect(getFields().map(({ value }) => value)).toEqual(Object.values(baseDocument));
    expect(handleError.mock.lastCall).toMatchObject([{ message: expect.stringContaining(b) }]);

    // What the user does next is looked at afresh.
    const [, field] = getFields();
    field.value = '';
    // This event counts as an act of the user, so the rounds are counted from one again.
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    await settle();
    // In the last case `a` is now empty, so `every(Boolean)` is false with or without `b`, which
    // stays hidden: 2 fields. In the second case the loop runs again and ends with `b` shown: 3.
    expect(getFields()).toHaveLength(left);
  });

  it('leave the page quick, whatever they ask', async () => {
    vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const keys = ['a', 'b', 'c', 'd', 'e', 'f'];
    let seed = 1;
    // The fixed seed gives the same forms on each run. The first call turns 1 into 48271, and
    // 48271 % 6 is 1, so the first condition is of the second kind.
    const choose = <Choice>(choices: Choice[]): Choice => {
      seed = (seed * 48271) % 2147483647;
      return choices[seed % choices.length];
    };
    const getCondition = () =>
      choose([
        () => '',
        () => `!globalForm.value.${choose(keys)}`,
        () => `globalForm.value.${choose(keys)} !== globalForm.value.${choose(keys)}`,
        () => 'globalForm.valid',
        () => 'Object.values(globalForm.value).filter(Boolean).length % 2',
        () => 'questionForm.enabled !== true',
      ])();
    let slowest = 0;
    for (let form = 0; form < FORMS; form++) {
      const elements = keys.map((key) =>
        question(key, getCondition(), { required: choose([true, false]) }),
      );
      page.show('Form', { elements });
      await settle();
      for (const value of ['x', 'xy', '']) {
        // When no field is left, the index is NaN and the choice undefined, hence the test before
        // its use.
        const field = choose(getFields());
        const start = performance.now();
        if (field) {
          field.value = value;
          field.dispatchEvent(new InputEvent('input', { bubbles: true }));
        }
        await settle();
        slowest = Math.max(slowest, performance.now() - start);
      }
      page.leave();
    }
    expect(slowest).toBeLessThan(1000);
  });
});
