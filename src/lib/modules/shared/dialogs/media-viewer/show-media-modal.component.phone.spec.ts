/*
 * Checks the viewer for the whole screen: the ways to close it, the two kinds of media, and the
 * refusal of another type. The tests watch the dialog element together with the static page state,
 * which must name the viewer while it is open and be null afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { SpecialPage } from '#lib/config-management/model/state/static-config';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { ShowMediaModalComponent } from './show-media-modal.component';

useModalDialogs();
beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  // The state is static and would outlive a test, so each one starts with a new subject at null.
  StaticConfig.currentPageSpecial = new BehaviorSubject<SpecialPage>(null);
});

const open = (type: string) =>
  TestBed.inject(OverlayService).open(ShowMediaModalComponent, {
    data: { mediaPath: 'blob:roof', type },
    label: '',
  });
const findDialog = () => document.querySelector('dialog');

// The three ways enter at different points, the component's button, the dialog's cancel event and
// the transfer service, yet must leave the same state behind.
it.each([
  ['its button', () => document.querySelector('button')?.click()],
  ['the back button of the phone', () => findDialog()?.dispatchEvent(new Event('cancel'))],
  ['whoever closes all modals', () => TestBed.inject(TransferService).closeAllModal()],
])('is closed by %s', (_who, close) => {
  open('picture');
  expect(findDialog()?.querySelector('img')?.src).toBe('blob:roof');
  expect(StaticConfig.currentPageSpecial.value).toBe('media-modal');
  close();
  expect(findDialog()).toBeNull();
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});

it('plays videos, and refuses what it does not know', () => {
  open('video');
  expect(findDialog()?.querySelector('video')?.src).toBe('blob:roof');
  TestBed.inject(TransferService).closeAllModal();
  // The constructor throws before it touches the page state, which therefore is still null below.
  expect(() => open('sound')).toThrow('type should be "picture" or "video"');
  expect(findDialog()).toBeNull();
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});
