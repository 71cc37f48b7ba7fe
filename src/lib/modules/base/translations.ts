import { HttpClient } from '@angular/common/http';
import {
  type EnvironmentProviders,
  type Provider,
  inject,
  provideAppInitializer,
} from '@angular/core';
import {
  type InterpolationContext,
  TranslateDefaultParser,
  TranslateLoader,
  TranslateParser,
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

/** A text such as "toString" names a function that every object has, and is no translation key. */
class TextParser extends TranslateDefaultParser {
  protected override interpolateFunction(
    _function: unknown,
    _parameters: unknown,
    { key = '' }: InterpolationContext = {},
  ): string {
    return key;
  }
}

/** The translation service of a host. */
export function provideTranslations(): (Provider | EnvironmentProviders)[] {
  return [
    provideTranslateService({
      fallbackLang: 'en',
      parser: { provide: TranslateParser, useValue: new TextParser() },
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
