import { TestBed } from '@angular/core/testing';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { onBackPress } from './on-back-press';

const phone = useTestPlatform();
useModalDialogs();
afterEach(() => document.body.replaceChildren());

function open(closedBy: string): HTMLDialogElement {
  const dialog = document.body.appendChild(document.createElement('dialog'));
  dialog.setAttribute('closedby', closedBy);
  dialog.showModal();
  return dialog;
}

it('leaves what is open over the page, the last first, then the page', () => {
  const leavePage = vi.fn();
  TestBed.runInInjectionContext(() => onBackPress(leavePage));
  const [viewer, question] = [open('any'), open('any')];
  const left = vi.fn();
  question.addEventListener('cancel', left);

  phone.device.pressBack();
  expect([viewer.open, question.open]).toEqual([true, false]);
  expect(left).toHaveBeenCalledOnce();
  phone.device.pressBack();
  expect(viewer.open).toBe(false);
  expect(leavePage).not.toHaveBeenCalled();

  phone.device.pressBack();
  expect(leavePage).toHaveBeenCalledOnce();
  expect(phone.device.hasExited).toBe(false);
});

it('leaves neither a dialog that has to be answered nor the page below', () => {
  const leavePage = vi.fn();
  TestBed.runInInjectionContext(() => onBackPress(leavePage));
  const dialog = open('none');
  phone.device.pressBack();
  expect(dialog.open).toBe(true);
  expect(leavePage).not.toHaveBeenCalled();
});
