import { Injectable, inject } from '@angular/core';
import { EMPTY, map, mergeMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { ActionsReport } from '#lib/actions/framework/actions-report';
import type { Context } from '#lib/dynamic/services/context';
import type { DialogChoice } from '#lib/elements/dialog-choice/dialog-choice.definition';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { Config } from '#lib/shared/config';
import { DialogChoiceComponent } from '#lib/shared/dialogs/choice-dialog/dialog-choice.component';
import type { DialogChoiceData } from '#lib/shared/dialogs/choice-dialog/dialog-choice.component';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import type { PressAction } from './press-action.definition';

/** Does what a tap or a long press on a list row or a picture asks for. */
@Injectable({ providedIn: 'root' })
export class PressActionService {
  private readonly actionService = inject(ActionService);
  private readonly overlayService = inject(OverlayService);
  private readonly translator = inject(TextTranslatorService);

  /** Emits the report of each run of actions. Every run gets a context of its own. */
  run(pressAction: PressAction, createContext: () => Context): Observable<ActionsReport> {
    switch (pressAction.type) {
      case 'action':
        return this.actionService.executeActions(pressAction.actions, createContext());
      case 'dialog':
        return this.openDialog(pressAction).pipe(
          mergeMap((choices) => choices),
          mergeMap(({ actionList }) =>
            this.actionService.executeActions(actionList.actions, createContext()),
          ),
        );
      default:
        return EMPTY;
    }
  }

  /** Emits the choices that the user took when the dialog closes, then ends. */
  openDialog(pressAction: PressAction): Observable<DialogChoice[]> {
    const { dialogText, dialogChoices, dialogCancelButtonText } = pressAction;
    const title = this.toTitle(dialogText);
    const labels = dialogChoices.map(({ label }) => this.toTitle(label));
    return this.overlayService
      .open<DialogChoiceData, number>(DialogChoiceComponent, {
        label: title,
        width: '250px',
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
