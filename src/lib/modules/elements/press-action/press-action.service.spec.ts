import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { ActionsReport } from '#lib/actions/framework/actions-report';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { Context } from '#lib/dynamic/services/context';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import type { PressAction } from './press-action.definition';
import { PressActionService } from './press-action.service';

useModalDialogs();
useTestPage();

let runs: string[];

beforeEach(() => {
  runs = [];
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(TestBed.inject(ActionService), 'executeActions').mockImplementation((actions) => {
    runs.push(actions.map(({ id }) => id).join());
    return of({} as ActionsReport);
  });
});

const run = (values: object) => {
  const pressAction = StaticDecoder.createClass<PressAction>('PressAction', { ...values });
  TestBed.inject(PressActionService)
    .run(pressAction, () => new Context())
    .subscribe();
};
const choice = (label: string, id: string) =>
  StaticDecoder.createClass('DialogChoice', { label, actionList: { actions: [{ id }] } });
const findButtons = () => [...document.querySelectorAll<HTMLElement>('dialog button')];

it.each([
  { type: 'action', expected: ['open'] },
  { type: null, expected: [] },
])('runs the actions $expected for the type $type', ({ type, expected }) => {
  run({ type, actions: [{ id: 'open' }] });
  expect(runs).toEqual(expected);
});

describe('a press that offers choices', () => {
  const ask = () =>
    run({
      type: 'dialog',
      dialogText: 'greeting',
      dialogCancelButtonText: 'Stop',
      dialogChoices: [choice('edit', 'edit'), choice('Edit', 'copy'), choice('stop', 'stop')],
    });

  it('shows their texts with a capital, and a way out on a phone', () => {
    ask();
    expect(document.querySelector('dialog h2')?.textContent).toBe('Hello');
    const labels = findButtons().map((button) => button.textContent.trim());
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
  ])('runs what belongs to $press', ({ button, web, phone }) => {
    ask();
    if (button === null) {
      document.querySelector('dialog')?.close();
    } else {
      findButtons()[button].click();
    }
    expect(runs).toEqual(Config.IS_WEB ? web : phone);
    expect(document.querySelector('dialog')).toBeNull();
  });
});
