/*
 * Runs the ChangeLanguage action once and checks the order of its two effects: the translations
 * switch first, the event goes out second.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

useActions();

it('switches the language, then tells the page', () => {
  const translate = TestBed.inject(TranslateService);
  // The French texts are in place beforehand, so the switch needs no loader and is done at once.
  translate.setTranslation('fr', { greeting: 'Bonjour' });
  const events: [DynamicEvent, string][] = [];
  // The text is translated at the moment the event arrives. If the event were sent before the
  // switch, "Bonjour" would not be there yet.
  TestBed.inject(TransferService).dynamicEvents.subscribe((event) =>
    events.push([event, translate.instant('greeting')]),
  );

  const { isFinished } = execute('ChangeLanguage', { language: 'fr' });

  expect(isFinished).toBe(true);
  expect(events).toEqual([[{ type: 'ChangeLanguage', data: { language: 'fr' } }, 'Bonjour']]);
});
