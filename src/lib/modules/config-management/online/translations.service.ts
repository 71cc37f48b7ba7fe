import { Injectable, inject } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Translations } from '#lib/documents/config-document';
import { OnlineConfigManagerService } from './online-config-manager.service';

/** Records the texts of the project that is being edited. */
@Injectable({ providedIn: 'root' })
export class TranslationsService {
  private readonly manager = inject(OnlineConfigManagerService);

  /** Puts tables in place of those of their locales, with one commit for all. Answers false when it is refused. */
  save(tables: Translations): boolean {
    const { config, translations } = StaticConfig;
    const [entry] = Object.entries(tables);
    config.translations = { ...translations, ...tables };
    const [newTranslationLocale, newTranslation] = entry;
    const isSaved = this.manager.saveConfigRaw({
      type: 'translations',
      newTranslationLocale,
      newTranslation,
    });
    if (!isSaved) {
      config.translations = translations;
    }
    return isSaved;
  }
}
