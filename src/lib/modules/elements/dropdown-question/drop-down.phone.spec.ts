/*
 * Checks the choice of several values in a dialog, from opening it to the value that the form
 * holds after confirming or cancelling.
 */
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';

const piece = (name: string, object: object) => ({ class: name, object });

describe('a drop-down on a phone', () => {
  const page = useTestPage();
  useModalDialogs();

  const open = async (values: object, stored: unknown = '') => {
    const options = [1, 2, 12].map((value) =>
      piece('DDStaticOption', { display: `item ${value}`, value }),
    );
    const question = piece('DropdownQuestion', { id: 'a-id', key: 'a', options, ...values });
    const form = openForm(page, [question], { a: stored });
    await settle();
    return form;
  };
  const settle = async () => {
    // Waits in real time, because the lists begin with a timer.
    await new Promise((resolve) => setTimeout(resolve, 20));
    page.check();
  };
  const press = async (text: string, within: ParentNode = page.element) => {
    // The buttons of the dialog are looked up in the whole document, those of the question only
    // within the page.
    const buttons = [...within.querySelectorAll('button')];
    buttons.find((button) => button.textContent.trim() === text)?.click();
    await settle();
  };

  it.each([
    { button: 'dropdown_confirm', value: '[12,2]' },
    { button: 'dropdown_cancel', value: '[1,12]' },
  ])('offers several values in a dialog, which $button closes', async ({ button, value }) => {
    const form = await open({ multiple: true }, '[1,12]');
    expect(page.text).toContain('item 1item 12');
    await press('select');
    const ticks = [...document.querySelectorAll<HTMLInputElement>('dialog input')];
    expect(ticks.map(({ checked }) => checked)).toEqual([true, false, true]);
    // The stored [1,12] ticks the first and third box. Unticking 1 leaves [12], and ticking 2
    // appends it: the value keeps the order of choosing, hence [12,2]. Cancelling drops both
    // clicks.
    ticks[0].click();
    ticks[1].click();
    await press(button, document);
    expect(form.value).toEqual({ a: value });
  });
});
