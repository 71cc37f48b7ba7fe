import { Injectable, inject } from '@angular/core';
import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import type { DialogChoice } from '#lib/elements/dialog-choice/dialog-choice.definition';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { Config } from '#lib/shared/config';
import { DialogChoiceComponent } from '#lib/shared/dialogs/choice-dialog/dialog-choice.component';
import type { DialogChoiceData } from '#lib/shared/dialogs/choice-dialog/dialog-choice.component';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import type { PressAction } from './press-action.definition';

/** Asks what a tap or a long press on a list row shall do, when it offers choices. */
@Injectable({ providedIn: 'root' })
export class PressActionService {
  private readonly overlayService = inject(OverlayService);
  private readonly translator = inject(TextTranslatorService);

  /** Emits the choices that the user took when the dialog closes, then ends. */
  openDialog(pressAction: PressAction): Observable<DialogChoice[]> {
    const { dialogText, dialogCancelButtonText } = pressAction;
    const dialogChoices = withoutDismissed(pressAction.dialogChoices);
    const title = this.toTitle(dialogText);
    const labels = dialogChoices.map(({ label }) => this.toTitle(label));
    return this.overlayService
      .open<DialogChoiceData, number>(DialogChoiceComponent, {
        label: title,
        width: '250px',
        isOfProject: true,
        data: {
          title,
          dialogChoicesLabels: labels,
          cancelButtonText: Config.IS_WEB ? null : dialogCancelButtonText,
        },
      })
      .closed.pipe(
        map((choice) => {
          if (Config.IS_WEB) {
            return dialogChoices.filter((_, index) => index === choice);
          }
          // A phone answers with the text of the button, which several choices may share.
          const text = choice === undefined ? dialogCancelButtonText : labels[choice];
          return dialogChoices.filter((_, index) => labels[index] === text);
        }),
      );
  }

  private toTitle(key: string | null): string {
    const text = this.translator.translate(key);
    return text.charAt(0).toUpperCase() + text.slice(1);
  }
}
