import { HttpClient } from '@angular/common/http';
import { inject, provideAppInitializer } from '@angular/core';
import type { EnvironmentProviders, Provider } from '@angular/core';
import {
  TranslateLoader,
  TranslateStore,
  TranslateService,
  provideTranslateService,
} from '@ngx-translate/core';
import type { InterpolatableTranslation, TranslationObject } from '@ngx-translate/core';
import { catchError, of, share } from 'rxjs';
import type { Observable } from 'rxjs';

/** Reads the application's own texts. A language without a file has none, and shows the English ones. */
export function createTranslateLoader(http: HttpClient): TranslateLoader {
  const requests = new Map<string, Observable<TranslationObject>>();
  return {
    getTranslation(language) {
      const request =
        requests.get(language) ??
        http.get<TranslationObject>(`./assets/i18n/${encodeURIComponent(language)}.json`).pipe(
          catchError(() => of({})),
          // A configuration that arrives first asks for the same file again.
          share(),
        );
      requests.set(language, request);
      return request;
    },
  };
}

/** In characters. Nobody nests translations as deep. */
const LONGEST_PATH = 1000;

/**
 * Elements show texts of documents, too, any of which may be a key. At each dot, the library looks for all that
 * stands before it, so a long text would stop the application for minutes.
 */
class TextStore extends TranslateStore {
  override getTranslationValue(language: string, key: string): InterpolatableTranslation {
    const translation =
      key.length > LONGEST_PATH
        ? this.getTranslations(language)?.[key]
        : super.getTranslationValue(language, key);
    // A text such as "toString" names a function that every object has.
    return typeof translation === 'function' ? undefined : translation;
  }
}

/** The translation service of a host. */
export function provideTranslations(): (Provider | EnvironmentProviders)[] {
  return [
    provideTranslateService({
      fallbackLang: 'en',
      loader: {
        provide: TranslateLoader,
        useFactory: () => createTranslateLoader(inject(HttpClient)),
      },
    }),
    { provide: TranslateStore, useFactory: () => new TextStore() },
    provideAppInitializer(() => {
      inject(TranslateService).onLangChange.subscribe(({ lang }) => {
        document.documentElement.lang = lang;
      });
    }),
  ];
}
