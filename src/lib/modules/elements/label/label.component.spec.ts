/*
 * Tests labels on a page from `useTestPage`: which text wins, when it changes, and how runs of
 * text replace it. The cases run against either variant, and `Config.IS_WEB` tells them apart
 * where the results differ. Most tests show a label, push a value or an event, check the page and
 * then read its text.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, Subject } from 'rxjs';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';
import type { LabelDefinition } from './label.definition';

/**
 * Writes a run as a class name with its values, the form in which pieces nest in a config.
 */
const subText = (values: object) => ({ class: 'SubText', object: values });
/** The next answer of a stream in the page data. */
const ANSWER = 'pageData.entryData.answers.pipe(rxjsOperators.take(1))';

describe('a label', () => {
  const page = useTestPage();

  // An expression wins over `text` unless it is empty, and its result is looked up as a key too.
  // The results `0` and `false` are shown as text, whereas null and a stream without a value show
  // nothing.
  it.each([
    { values: { text: 'greeting' }, text: 'Hello' },
    { values: { text: 'no key' }, text: 'no key' },
    { values: { text: 'greeting', evalText: '' }, text: 'Hello' },
    { values: { text: 'greeting', evalText: '"greeting" + 2' }, text: 'greeting2' },
    { values: { evalText: '0' }, text: '0' },
    { values: { evalText: 'false' }, text: 'false' },
    { values: { text: 'unused', evalText: 'null' }, text: '' },
    { values: { evalText: 'rxjs.NEVER' }, text: '' },
    { values: { evalText: 'rxjs.throwError(() => "offline")' }, text: 'Evaluation Error' },
    { values: {}, text: '' },
  ])('of $values shows "$text"', ({ values, text }) => {
    page.show('Label', values);
    expect(page.text).toBe(text);
  });

  it('follows the language and its expression', () => {
    const count = new BehaviorSubject<unknown>(1);
    const pageData = { currentRoute: 'home', entryData: { count }, flowData: {} };
    page.show('Label', { evalText: 'pageData.entryData.count' }, { pageData });
    // The stream brings a key and not the text, so the label has to translate it, and do so again
    // when the language changes without a new value.
    count.next('greeting');
    page.check();
    expect(page.text).toBe('Hello');
    TestBed.inject(TranslateService).setTranslation('fr', { greeting: 'Bonjour' });
    TestBed.inject(TranslateService).use('fr');
    page.check();
    expect(page.text).toBe('Bonjour');
  });

  it.each([{ evalText: ANSWER }, { subTexts: [subText({ evalText: ANSWER })] }])(
    'keeps its text until an event has brought a new one: %j',
    (values) => {
      const answers = new Subject<unknown>();
      const pageData = { currentRoute: 'home', entryData: { answers }, flowData: {} };
      const label = { ...values, updateOnEvent: true };
      const { updateObs } = page.show<LabelDefinition>('Label', label, { pageData });
      answers.next('A');
      // `take(1)` has ended the first evaluation with A. The event starts another one that has no
      // answer yet, so A has to stay until B comes.
      updateObs.next();
      page.check();
      expect(page.text).toBe('A');
      answers.next('B');
      page.check();
      expect(page.text).toBe('B');
    },
  );

  it('shows its runs of text in place of its own, each in its style', () => {
    const subTexts = [subText({ text: 'A', style: 'big' }), subText({ evalText: '1 + 1' })];
    page.show('Label', { text: 'greeting', subTexts });
    // The web has spaces between the runs and the phone has none. The label's own `greeting` may
    // appear in neither.
    expect(page.element.textContent.trim()).toMatch(Config.IS_WEB ? /^A +2$/ : /^A2$/);
    expect(page.find('.big').textContent.trim()).toBe('A');
  });

  it('shows the runs of each copy with its own page data', () => {
    const evalText = 'pageData.entryData.collectionData';
    // The container shows the label once for A and once for B, and the run reads its entry from
    // the page data of its copy.
    page.show('CollectionContainer', {
      sourceType: 'pictureCollection',
      evalImageCollectionSource: '["A", "B"]',
      elements: [{ class: 'Label', object: { subTexts: [subText({ evalText })] } }],
    });
    expect(page.getLabels()).toEqual(['A', 'B']);
  });

  it('tells a developer that a code package runs', () => {
    // Set before the label is shown, since the factory of `BUILD_MARKER` runs once, on first use.
    // `vi.mocked` changes just the type, so the method must already be a mock.
    vi.mocked(TestBed.inject(ConfigLocalStorageService).getLoadingCodeMode).mockReturnValue(
      'webLoading',
    );
    page.show('Label', { text: 'greeting' });
    expect(page.text).toBe('TEST1 Hello');
  });
});
