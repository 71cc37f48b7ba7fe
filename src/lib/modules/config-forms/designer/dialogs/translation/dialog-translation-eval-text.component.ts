/*
 * Turns the keys from the overlay's data into entries, binds a translation field to each, and
 * unwraps them again on saving. The button appends an empty entry, and the overlay closes with a
 * plain list of strings.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslationFieldComponent } from '#lib/config-forms/designer/fields/translation-field.component';
import type { Translations } from '#lib/documents/config-document';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

export interface EvalTextDialogData {
  key: string;
  keys: string[];
  translations: Translations;
}

/**
 * Edits the translation keys that an expression may give, and closes with them. Nothing calls it yet.
 */
@Component({
  selector: 'app-dialog-translation-eval-text-cmp',
  imports: [TranslationFieldComponent],
  template: `
    <h2 class="title mono">{{ overlay.data.key }}</h2>
    @for (entry of entries; track entry; let index = $index) {
      <app-translation-field class="field" [id]="'key-' + index" [(value)]="entry.text" />
    }
    <div class="foot">
      <button class="btn large" type="button" (click)="entries.push({ text: '' })">
        Ajouter une clé
      </button>
      <button class="btn large primary" type="button" (click)="save()">Sauvegarder</button>
    </div>
  `,
  styles: `
    .field {
      margin-top: var(--s2);
    }
  `,
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogTranslationEvalTextComponent {
  protected readonly overlay = inject<OverlayRef<EvalTextDialogData, string[]>>(OverlayRef);
  /**
   * Wrapped in objects so that a field can write its text back, and so that the loop can tell two
   * equal keys apart. The caller's list stays unchanged while the dialog is open.
   */
  protected readonly entries = this.overlay.data.keys.map((text) => ({ text }));

  protected save(): void {
    // Keeps the order of the entries and also passes on empty ones and duplicates.
    this.overlay.close(this.entries.map(({ text }) => text));
  }
}
