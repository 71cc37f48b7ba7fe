import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Translations } from '#lib/config-management/state/config-document';
import { StaticConfig } from '#lib/config-management/state/static-config';

/** Installs a project's texts over the player's own. */
@Injectable({ providedIn: 'root' })
export class ConfigTranslationService {
  private readonly translate = inject(TranslateService);

  /** A list counts as no texts at all. */
  setTranslations(translations: Translations | never[]): void {
    StaticConfig.config.translations = {};
    for (const [language, texts] of Object.entries(translations)) {
      StaticConfig.config.translations[language] = texts as Translations[string];
      this.translate.setTranslation(language, texts, true);
    }
  }
}
