/*
 * Checks that the French texts are complete, and how the translation service set up by
 * provideTranslations treats texts that are no keys.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import english from '../../../assets/i18n/en.json';
import french from '../../../assets/i18n/fr.json';
import { provideTranslations } from './translations';

// A French user would read English ones.
it('has all English texts in French, too', () => {
  // Works in one direction only: a French text without an English one passes.
  expect(Object.keys(french)).toEqual(expect.arrayContaining(Object.keys(english)));
});

// The first three are names that every plain object inherits, so a careless lookup would find a
// function there.
it.each(['toString', 'valueOf', 'constructor', 'yes'])('shows the text "%s" as it is', (text) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideTranslations()] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en', { title: 'Title' });
  expect(translate.instant([text, 'title'])).toEqual({ [text]: text, title: 'Title' });
});

it('shows a long text at once, and finds one that is a key', () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideTranslations()] });
  const translate = TestBed.inject(TranslateService);
  // The document has 17 times 50,000, or 850,000 characters, full of the dots that ngx-translate
  // by default takes for steps into nested keys.
  const [document, terms] = ['Nobody answered. ', 'I agree. '].map((text) => text.repeat(50_000));
  translate.setTranslation('en', { [terms]: 'The terms' });
  const start = performance.now();
  // Compared beforehand, so that a failure prints false and not the huge texts.
  expect(translate.instant(document) === document).toBe(true);
  expect(performance.now() - start).toBeLessThan(1000);
  expect(translate.instant(terms)).toBe('The terms');
});
