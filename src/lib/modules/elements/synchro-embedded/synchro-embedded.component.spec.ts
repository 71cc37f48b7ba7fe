/*
 * Sends synchronisation events through the real transfer service and reads the result from the
 * rendered page. The tests cover which events move the bar, when it hides, its text and the
 * difference between platforms.
 */
import { TestBed } from '@angular/core/testing';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';

const page = useTestPage();

/** Tells the page as a synchronisation does, then looks at the bar. */
function tell(data: { show: boolean } | { progress: number; id: string }): number | undefined {
  // Progress is wrapped into the shape a synchronisation sends; a show request goes out as it is.
  const isRequest = 'show' in data;
  TestBed.inject(TransferService).sendDynamicEvent({
    type: 'SyncUpdate',
    data: isRequest ? data : { synchroState: { globalProgress: data.progress }, actionId: data.id },
  });
  // The view has to be checked after the event, or the query below would read the old bar.
  page.check();
  // Undefined stands for a hidden bar, as there is then no `progress` element.
  return page.element.querySelector('progress')?.value;
}

it('follows its synchronisation until it is told to hide', () => {
  page.show('SynchroEmbedded', { listenToSynchroId: 'mine' });
  expect(tell({ show: true })).toBeUndefined();
  expect(tell({ progress: 20, id: 'other' })).toBeUndefined();
  expect(tell({ progress: 20, id: 'mine' })).toBe(20);
  // Progress of another synchronisation leaves the bar at 20.
  expect(tell({ progress: 45, id: 'other' })).toBe(20);
  expect(tell({ progress: 100, id: 'mine' })).toBe(100);
  expect(tell({ show: false })).toBeUndefined();
  // Hiding is not final: the next progress of its own brings it back.
  expect(tell({ progress: 1, id: 'mine' })).toBe(1);
});

it.each([
  { miniSynchro: true, text: '' },
  { miniSynchro: false, text: 'synchro_in_progress' },
])('shows the text $text', ({ miniSynchro, text }) => {
  page.show('SynchroEmbedded', { miniSynchro });
  // No id is configured here, so the default "all" accepts "any".
  tell({ progress: 20, id: 'any' });
  expect(page.element.textContent.trim()).toBe(text);
});

it('can do without its bar in a browser only', () => {
  page.show('SynchroEmbedded', { taskProgressionDisplay: false });
  expect(tell({ progress: 20, id: 'any' })).toBe(Config.IS_WEB ? undefined : 20);
});
