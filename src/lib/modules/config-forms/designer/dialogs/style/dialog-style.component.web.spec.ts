/*
 * Types a name into the dialog's first input, submits the form without pressing Enter, and
 * compares the class names with which the overlay closes. The piece starts with "old", which the
 * project doesn't store but which stays in the result. A refused name leaves the overlay open.
 */
import { TestBed } from '@angular/core/testing';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { DialogStyleComponent } from './dialog-style.component';
import type { StyleDialogData, StyleDialogResult } from './dialog-style.component';

useTestPlatform();

it.each<{ typed: string; styles: string | undefined }>([
  { typed: 'price', styles: 'old price' },
  { typed: 'title', styles: 'old title' },
  // Whoever looks for a class makes none.
  { typed: 'tit', styles: 'old' },
  { typed: 'Le Prix', styles: undefined },
  { typed: '', styles: 'old' },
])('saves the class whose name was typed last: "$typed"', ({ typed, styles }) => {
  const css = { title: { className: 'title', properties: {} } };
  const overlay = new OverlayRef<StyleDialogData, StyleDialogResult>({ style: 'old', css });
  const designer = startDesigner({ provide: OverlayRef, useValue: overlay });
  const dialog = TestBed.createComponent(DialogStyleComponent);
  dialog.detectChanges();
  const element = dialog.nativeElement as HTMLElement;
  const box = element.querySelector('input') as HTMLInputElement;
  box.value = typed;
  // Setting the value from a script fires no event, so the dialog would not learn of the text
  // without this one.
  box.dispatchEvent(new Event('input'));
  let saved: string | undefined;
  overlay.closed.subscribe((result) => (saved = result?.stylesStr));
  element.querySelector('form')?.dispatchEvent(new Event('submit'));
  expect(saved).toBe(styles);
  // A refusal shows exactly one notice, while the other cases pass silently.
  expect(designer.notices).toHaveLength(styles === undefined ? 1 : 0);
});
