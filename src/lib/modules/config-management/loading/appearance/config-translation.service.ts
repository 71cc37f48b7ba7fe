import { inject, Injectable, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Translations } from '#lib/documents/config-document';

/** Installs a project's texts over the player's own. */
@Injectable({ providedIn: 'root' })
export class ConfigTranslationService {
  private readonly translate = inject(TranslateService);
  private readonly zone = inject(NgZone);
  private isMerging = false;
  /** Languages that nobody has chosen yet, whose files come behind the first page. */
  private readonly unread = new Set<string>();

  constructor() {
    this.translate.onLangChange
      .pipe(takeUntilDestroyed())
      .subscribe(({ lang }) => this.unread.has(lang) && this.readFile(lang));
    // The player's language files may arrive later, and each replaces all texts of its language.
    this.translate.onTranslationChange.pipe(takeUntilDestroyed()).subscribe(({ lang }) => {
      if (!this.isMerging && StaticConfig.translations[lang]) {
        this.merge(lang);
      }
    });
  }

  /** A list counts as no texts at all. */
  setTranslations(translations: Translations | never[]): void {
    StaticConfig.config.translations = Array.isArray(translations) ? {} : { ...translations };
    for (const language of Object.keys(StaticConfig.translations)) {
      // Once a language has texts, its file is never asked for again.
      if (!this.translate.getTranslations(language)) {
        this.unread.add(language);
      }
      this.merge(language);
    }
    for (const language of [this.translate.getCurrentLang(), this.translate.getFallbackLang()]) {
      if (language && this.unread.has(language)) {
        this.readFile(language);
      }
    }
  }

  fetchOtherLanguages(): void {
    this.unread.forEach((language) => this.readFile(language));
  }

  private readFile(language: string): void {
    this.unread.delete(language);
    // Somebody may choose the language before its file is there, and the page has to follow.
    this.zone.run(() => this.translate.reloadLang(language));
  }

  private merge(language: string): void {
    this.isMerging = true;
    this.translate.setTranslation(language, StaticConfig.translations[language], true);
    this.isMerging = false;
  }
}
