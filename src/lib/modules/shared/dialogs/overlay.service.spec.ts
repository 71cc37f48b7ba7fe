/*
 * Opens overlays through the real service and watches them from two sides: the dialog element in
 * the document and what closed emits. openQuestion returns an array that records each result and
 * then 'end', so one comparison shows both the value and the completion. The dialog is looked up
 * in the whole document, so each test has to leave none open for the next.
 */
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { OverlayRef } from './overlay-ref';
import { OverlayService } from './overlay.service';
import { useModalDialogs } from './testing/use-modal-dialogs';

@Component({ template: '<button (click)="overlayRef.close(42)">{{ overlayRef.data }}</button>' })
class QuestionComponent {
  readonly overlayRef = inject<OverlayRef<string, number>>(OverlayRef);
}

@Component({ template: '' })
class BrokenComponent {
  constructor() {
    throw new Error('broken');
  }
}

// This close sends its event before it returns, so the tests can check the outcome on the next
// line.
useModalDialogs();

const findDialog = () => document.querySelector('dialog');

function openQuestion(): { overlayRef: OverlayRef<string, number>; results: unknown[] } {
  const overlayRef = TestBed.inject(OverlayService).open<string, number>(QuestionComponent, {
    data: 'Which?',
    label: 'A question',
  });
  const results: unknown[] = [];
  overlayRef.closed.subscribe({
    next: (result) => results.push(result),
    complete: () => results.push('end'),
  });
  return { overlayRef, results };
}

it('shows the content, and is gone when its opener hears the result', () => {
  const { overlayRef, results } = openQuestion();
  expect(findDialog()?.open).toBe(true);
  expect(findDialog()?.getAttribute('aria-label')).toBe('A question');
  const button = findDialog()?.querySelector('button');
  expect(button?.textContent).toBe('Which?');
  // The service subscribed inside open, so its removal of the element comes before this check.
  overlayRef.closed.subscribe(() => expect(findDialog()).toBeNull());

  button?.click();

  expect(results).toEqual([42, 'end']);
});

it.each([
  { leaving: 'the dialog', leave: () => findDialog()?.close() },
  { leaving: 'the page below', leave: () => window.dispatchEvent(new Event('popstate')) },
])('closes without a result when the user leaves $leaving', ({ leave }) => {
  const { results } = openQuestion();
  leave();
  expect(findDialog()).toBeNull();
  expect(results).toEqual([undefined, 'end']);
});

it('is not left when only a choice of files in it is given up', () => {
  const { overlayRef } = openQuestion();
  const leave = vi.fn();
  overlayRef.left.subscribe(leave);
  // The cancel event of a file input bubbles up to the dialog, so only the target tells the two
  // apart: the button's must be ignored, the dialog's counted once.
  const cancel = (target: string) =>
    document.querySelector(target)?.dispatchEvent(new Event('cancel', { bubbles: true }));
  cancel('button');
  expect(leave).not.toHaveBeenCalled();
  cancel('dialog');
  expect(leave).toHaveBeenCalledOnce();
  overlayRef.close();
});

it('gives the focus back to what opened it', async () => {
  const opener = document.body.appendChild(document.createElement('button'));
  opener.focus();
  const { overlayRef } = openQuestion();
  findDialog()?.querySelector('button')?.focus();
  overlayRef.close();
  // The focus may come back only after close has returned, so this polls.
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
  opener.remove();
});

// Only a press that starts and ends on the dialog element itself, with a click count of 1, closes
// it. From button to dialog, or with a count of 2, it stays open.
it.each([
  { press: 'outside', from: 'dialog', to: 'dialog', detail: 1, isOpen: false },
  {
    press: 'from the content to the outside',
    from: 'button',
    to: 'dialog',
    detail: 1,
    isOpen: true,
  },
  { press: 'that ends a double click', from: 'dialog', to: 'dialog', detail: 2, isOpen: true },
])('is open after a press $press: $isOpen', ({ from, to, detail, isOpen }) => {
  const { overlayRef } = openQuestion();
  const press = (type: string, target: string) =>
    document.querySelector(target)?.dispatchEvent(new MouseEvent(type, { bubbles: true, detail }));

  press('pointerdown', from);
  press('click', to);

  expect(findDialog() !== null).toBe(isOpen);
  overlayRef.close();
});

// The constructor throws during the first change detection inside open, which then destroys the
// overlay and throws the error on.
it('fails and leaves nothing behind when the content cannot be made', () => {
  const open = () => TestBed.inject(OverlayService).open(BrokenComponent, { data: 1, label: '' });
  expect(open).toThrow('broken');
  expect(findDialog()).toBeNull();
});
