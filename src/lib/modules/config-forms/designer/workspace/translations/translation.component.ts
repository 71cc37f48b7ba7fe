/*
 * Shows the texts of the chosen language as lines and keeps unsaved typing per language in
 * TypedTranslationsService, so it outlives this component and a change of language. Typing stores
 * the text together with the table it started from. Saving parses the text, merges it with the
 * table as it is now, and forgets the typed version only if the save was accepted. A line that
 * can't be read is reported and selected instead.
 */
import { ChangeDetectionStrategy, Component, ElementRef, ViewChild, inject } from '@angular/core';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { TranslationsService } from '#lib/config-management/online/translations.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import {
  LineError,
  convertFromObject,
  convertToIObject,
  findEntriesWithoutLine,
  takeOverTexts,
} from './text-table';
import { TypedTranslationsService } from './typed-translations.service';

/** Edits the texts of a language as one text, a line for each. */
@Component({
  selector: 'app-translation-cmp',
  templateUrl: './translation.component.html',
  styleUrl: './translation.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TranslationComponent {
  protected newLanguage = '';
  protected error = '';
  protected readonly typed = inject(TypedTranslationsService);
  private readonly translations = inject(TranslationsService);
  private readonly notices = inject(NoticesService);
  @ViewChild('text') private textArea?: ElementRef<HTMLTextAreaElement>;

  protected get locales(): string[] {
    return Object.keys(StaticConfig.translations).toSorted();
  }

  protected get currentTranslation(): string {
    return this.typed.tables.get(this.typed.currentLocale)?.text ?? convertFromObject(this.table);
  }

  /** What the text leaves out. */
  protected get keysWithoutLine(): string[] {
    return Object.keys(findEntriesWithoutLine(this.table));
  }

  protected get unsavedLocales(): string[] {
    return [...this.typed.tables.keys()].toSorted();
  }

  protected changeLocale(locale: string): void {
    this.typed.currentLocale = locale;
    this.error = '';
  }

  protected type(text: string): void {
    const { currentLocale, tables } = this.typed;
    // The base stays that of the first change, even if the stored table changes while typing goes
    // on. The merge on saving needs it to tell typed changes from those made elsewhere.
    const base = tables.get(currentLocale)?.base ?? this.table;
    this.error = '';
    // Text that is back at its starting point no longer counts as unsaved.
    if (text === convertFromObject(base)) {
      tables.delete(currentLocale);
    } else {
      tables.set(currentLocale, { text, base });
    }
  }

  protected takeBack(): void {
    this.typed.tables.delete(this.typed.currentLocale);
    this.error = '';
  }

  protected saveForLocale(text: string): void {
    const { currentLocale, tables } = this.typed;
    const { base } = tables.get(currentLocale) ?? { base: this.table };
    try {
      // Entries without a line must be put back first, because the merge takes a key that is in
      // the base but not in the typed table as deleted.
      const typed = { ...findEntriesWithoutLine(base), ...convertToIObject(text) };
      const table = takeOverTexts(this.table, base, typed);
      if (this.translations.save({ [currentLocale]: table })) {
        tables.delete(currentLocale);
      }
    } catch (error) {
      if (!(error instanceof LineError)) {
        throw error;
      }
      this.error = error.message;
      this.selectLine(error.line);
    }
  }

  /** The next save stores the new language, whichever is saved. */
  protected addLanguage(code: string): void {
    // Has to be read before the next statement, which makes the key exist in either case.
    const isKnown = code in StaticConfig.translations;
    StaticConfig.translations[code] ??= {};
    this.changeLocale(code);
    this.notices.show(
      isKnown ? `La langue « ${code} » existe déjà` : `La langue « ${code} » est dans la liste`,
    );
  }

  private get table(): Record<string, string> {
    return StaticConfig.translations[this.typed.currentLocale] ?? {};
  }

  private selectLine(line: number): void {
    const element = this.textArea?.nativeElement;
    if (!element) {
      return;
    }
    const rows = element.value.split('\n');
    const start = rows.slice(0, line).join('\n').length + (line > 0 ? 1 : 0);
    element.focus();
    element.setSelectionRange(start, start + rows[line].length);
  }
}
