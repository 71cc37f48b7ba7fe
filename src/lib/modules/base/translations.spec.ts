import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { provideTranslations } from './translations';

it.each(['toString', 'valueOf', 'constructor', 'yes'])('shows the text "%s" as it is', (text) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideTranslations()] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en', { title: 'Title' });
  expect(translate.instant([text, 'title'])).toEqual({ [text]: text, title: 'Title' });
});
