/*
 * Plays taps on the photo editor and then tries to leave the page, to see whether a question comes
 * first. It must come exactly when an edit or an unfinished text would be lost.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { PhotoEditorComponent } from './photo-editor.component';

useModalDialogs();

// A step is 'canvas' for a tap on the photo, or else part of a button's name. In the fifth case
// undo removes the line, but the place for a text remains, so the question is still asked. In the
// sixth the text is confirmed empty and nothing is left to lose.
it.each([
  { steps: [], isAsked: false },
  { steps: ['photo_draw', 'canvas'], isAsked: true },
  { steps: ['photo_draw', 'canvas', 'photo_undo'], isAsked: false },
  { steps: ['photo_text', 'canvas'], isAsked: true },
  { steps: ['photo_draw', 'canvas', 'photo_text', 'canvas', 'photo_undo'], isAsked: true },
  { steps: ['photo_text', 'canvas', 'OK'], isAsked: false },
])('a way back asks before marks are lost: $steps', ({ steps, isAsked }) => {
  // The test browser draws nothing.
  const context = new Proxy({}, { get: () => () => undefined, set: () => true });
  // Each method of this context does nothing and each assignment to it is accepted.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never);
  HTMLElement.prototype.setPointerCapture ??= () => undefined;
  const photo = { width: 4, height: 3, close: () => undefined };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: OverlayRef, useValue: new OverlayRef(photo) },
    ],
  });
  const editor = TestBed.createComponent(PhotoEditorComponent);
  const element = editor.nativeElement as HTMLElement;
  editor.detectChanges();
  for (const step of steps) {
    if (step === 'canvas') {
      const canvas = element.querySelector('canvas');
      canvas?.dispatchEvent(new MouseEvent('pointerdown'));
      canvas?.dispatchEvent(new MouseEvent('pointerup'));
    } else {
      // A button's label is matched if it has one, and its text otherwise.
      [...element.querySelectorAll('button')]
        .find((button) => (button.ariaLabel ?? button.textContent).includes(step))
        ?.click();
    }
    editor.detectChanges();
  }
  let isLeft = false;
  // The assignment runs only when `leave` calls the function, so `isLeft` tells whether the way
  // was free.
  const way = TestBed.inject(UnsavedPageService).leave(() => of((isLeft = true)), [element]);
  way.subscribe();
  expect(isLeft).toBe(!isAsked);
  expect(document.querySelectorAll('dialog')).toHaveLength(isAsked ? 1 : 0);
  // A question still open must vanish with the editor that asked it.
  editor.destroy();
  expect(document.querySelector('dialog')).toBeNull();
});
