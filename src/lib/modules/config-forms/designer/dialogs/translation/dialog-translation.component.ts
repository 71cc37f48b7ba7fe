/*
 * Collects the texts of one key from the tables of all locales into a map, which is edited until
 * saving. On saving, the texts are put back into copies of their tables, so the translations in
 * the overlay's data stay untouched.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Translations } from '#lib/documents/config-document';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

export interface TranslationDialogData {
  key: string;
  translations: Translations;
}

/** Edits the texts of one translation key, and closes with the tables that hold them. */
@Component({
  selector: 'app-dialog-translation-cmp',
  templateUrl: './dialog-translation.component.html',
  styleUrl: './dialog-translation.component.css',
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogTranslationComponent {
  protected readonly overlay = inject<OverlayRef<TranslationDialogData, Translations>>(OverlayRef);
  protected readonly key = this.overlay.data.key;
  protected newLocale = '';
  /** The texts by locale. */
  protected readonly texts = new Map<string, string>();

  constructor() {
    for (const [locale, table] of Object.entries(this.overlay.data.translations)) {
      // An empty text is treated like an absent one, so its locale is listed among the missing.
      if (table[this.key]) {
        this.texts.set(locale, table[this.key]);
      }
    }
  }

  protected get locales(): string[] {
    return [...this.texts.keys()].toSorted();
  }

  /** The other languages of the project. */
  protected get missingLocales(): string[] {
    const { translations } = this.overlay.data;
    return Object.keys(translations).filter((locale) => !this.texts.has(locale));
  }

  protected addLocale(): void {
    const locale = this.newLocale.trim();
    // A locale that is already there keeps its text instead of being emptied.
    if (locale && !this.texts.has(locale)) {
      this.texts.set(locale, '');
    }
  }

  protected saveTranslation(): void {
    const { translations } = this.overlay.data;
    // Copies the whole table and replaces the one key, so the other keys of the locale survive. A
    // new locale has no table, and spreading undefined adds nothing, which leaves a table with
    // this key alone. Locales outside the map are absent from the result.
    const changed = [...this.texts].map(([locale, text]) => [
      locale,
      { ...translations[locale], [this.key]: text },
    ]);
    this.overlay.close(Object.fromEntries(changed) as Translations);
  }
}
