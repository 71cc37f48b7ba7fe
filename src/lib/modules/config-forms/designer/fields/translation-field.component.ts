/*
 * Lets a translation key be typed, shows the text it stands for, and opens a dialog on the texts
 * themselves. The two paths are separate: the key goes to the parent through the output and is
 * saved with the form, while the texts that the dialog returns go directly to the translations
 * service. That is why the button stays usable when the key is disabled.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  Output,
  inject,
} from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DialogTranslationComponent } from '#lib/config-forms/designer/dialogs/translation/dialog-translation.component';
import type { TranslationDialogData } from '#lib/config-forms/designer/dialogs/translation/dialog-translation.component';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { TranslationsService } from '#lib/config-management/online/translations.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Translations } from '#lib/documents/config-document';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';

/** Edits a translation key. Beside it stands what the user reads, and its dialog edits the texts of the key. */
@Component({
  selector: 'app-translation-field',
  template: `
    <textarea
      #text
      rows="1"
      [id]="id"
      [disabled]="isDisabled"
      [value]="value ?? ''"
      (input)="valueChange.emit(text.value)"
      (keydown.enter)="submit($event)"
    ></textarea>
    @if (translated) {
      <span class="hint cut" [title]="translated">{{ translated }}</span>
    }
    <button type="button" (click)="openModal(text)">Traduction</button>
  `,
  host: { '[attr.id]': 'null', '[class.locked]': 'isDisabled' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TranslationFieldComponent {
  @Input({ required: true }) id!: string;
  @Input() value?: string | null;
  /** Whether the key comes from elsewhere. Its texts can be edited all the same. */
  @Input() isDisabled = false;
  @Output() readonly valueChange = new EventEmitter<string>();

  private readonly texts = inject(TranslateService);
  private readonly overlays = inject(OverlayService);
  private readonly notices = inject(NoticesService);
  private readonly translations = inject(TranslationsService);

  protected get translated(): string {
    const key = this.value;
    // The key is looked up in the language in use; an empty one is not asked for at all.
    const text: unknown = key ? this.texts.instant(key) : '';
    // A key without a translation normally comes back as itself, and one that is a branch of
    // nested texts comes back as an object. Neither makes a hint.
    return typeof text === 'string' && text !== key ? text : '';
  }

  /** Enter saves, as in every other field. With Shift it breaks the line. */
  protected submit(event: Event): void {
    if (!(event as KeyboardEvent).shiftKey) {
      event.preventDefault();
      // Unlike submit(), requestSubmit() runs the validation and fires the submit event that the
      // form listens to. Outside a form nothing happens.
      (event.target as HTMLTextAreaElement).form?.requestSubmit();
    }
  }

  protected openModal(field: HTMLElement): void {
    const key = this.value ?? '';
    // Texts are stored under their key, so a missing or blank one ends here, with the focus back
    // in the field.
    if (!key.trim()) {
      this.notices.show('Donnez d’abord une clé de traduction');
      field.focus();
      return;
    }
    // Closing the dialog without a result saves nothing.
    this.overlays
      .open<TranslationDialogData, Translations>(DialogTranslationComponent, {
        data: { key, translations: StaticConfig.translations },
        label: key,
        width: '750px',
      })
      .closed.subscribe((tables) => tables && this.translations.save(tables));
  }
}
