import { HttpClient } from '@angular/common/http';
import {
  type EnvironmentProviders,
  type Provider,
  inject,
  provideAppInitializer,
} from '@angular/core';
import {
  TranslateLoader,
  type TranslationObject,
  TranslateService,
  provideTranslateService,
} from '@ngx-translate/core';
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
    provideAppInitializer(() => {
      inject(TranslateService).onLangChange.subscribe(({ lang }) => {
        document.documentElement.lang = lang;
      });
    }),
  ];
}
