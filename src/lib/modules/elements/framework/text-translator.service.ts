import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** Puts the texts of elements into the current language. */
@Injectable({ providedIn: 'root' })
export class TextTranslatorService {
  private readonly translateService = inject(TranslateService);

  /** Counts the changes of language and of translations. A text of an earlier count is out of date. */
  version = 0;

  constructor() {
    this.translateService.onTranslationRefresh.subscribe(() => this.version++);
  }

  /** The translation of a key, and any other value as a text. */
  translate(value: unknown): string {
    if (value === null || value === undefined || value === '') {
      return '';
    }
    if (typeof value !== 'string') {
      return String(value);
    }
    // A text may happen to name a whole section of translations.
    const translation: unknown = this.translateService.instant(value);
    return typeof translation === 'string' ? translation : value;
  }
}
