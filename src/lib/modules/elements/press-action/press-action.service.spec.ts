/*
 * Opens the dialog of a press action, presses its buttons and compares the ids of the actions that
 * the taken choices hold. Each choice has one action, whose id tells apart choices with the same
 * text. The expected results depend on the platform, since the web answers with one choice and a
 * phone with all that share its text.
 */
import { TestBed } from '@angular/core/testing';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import type { PressAction } from './press-action.definition';
import { PressActionService } from './press-action.service';

useModalDialogs();
useTestPage();

const choice = (label: string, id: string, isDismissed = false) =>
  StaticDecoder.createClass('DialogChoice', {
    label,
    isDismissed,
    actionList: { actions: [{ id }] },
  });
const findButtons = () => [...document.querySelectorAll<HTMLElement>('dialog button')];

describe('a press that offers choices', () => {
  let taken: unknown[];
  const ask = () => {
    // With a capital, 'edit' and 'Edit' read the same, and 'stop' reads like the cancel button.
    // The dismissed choice must not appear.
    const pressAction = StaticDecoder.createClass<PressAction>('PressAction', {
      type: 'dialog',
      dialogText: 'greeting',
      dialogCancelButtonText: 'Stop',
      dialogChoices: [
        choice('no more', 'dismissed', true),
        choice('edit', 'edit'),
        choice('Edit', 'copy'),
        choice('stop', 'stop'),
      ],
    });
    // Emptied before the dialog opens, so that nothing is left from the test before.
    taken = [];
    TestBed.inject(PressActionService)
      .openDialog(pressAction)
      .subscribe((choices) =>
        taken.push(...choices.flatMap(({ actionList }) => actionList.actions.map(({ id }) => id))),
      );
  };

  it('shows their texts with a capital, and a way out on a phone', () => {
    ask();
    expect(document.querySelector('dialog h2')?.textContent).toBe('Hello');
    const labels = findButtons().map((button) => button.textContent.trim());
    // The last 'Stop' is the cancel button, which the web leaves out.
    expect(labels).toEqual(['Edit', 'Edit', 'Stop', ...(Config.IS_WEB ? [] : ['Stop'])]);
  });

  it.each([
    {
      press: 'one of two choices of the same text',
      button: 1,
      web: ['copy'],
      phone: ['edit', 'copy'],
    },
    // A phone's dialog answers with a text, so here cancelling is a choice as well.
    { press: 'nothing', button: null, web: [], phone: ['stop'] },
  ])('takes what belongs to $press', ({ button, web, phone }) => {
    ask();
    if (button === null) {
      // Closing gives no answer: on the web no index equals undefined, while a phone falls back to
      // the text 'Stop'.
      document.querySelector('dialog')?.close();
    } else {
      findButtons()[button].click();
    }
    expect(taken).toEqual(Config.IS_WEB ? web : phone);
    expect(document.querySelector('dialog')).toBeNull();
  });
});
