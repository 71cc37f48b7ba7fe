import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { ConfigParametersService } from '#lib/config-management/loading/config-parameters.service';
import { ErrorDisplayComponent } from '#lib/elements/question/error-display.component';
import { getPartId } from '#lib/elements/question/part-id';
import { QuestionAbstract } from '#lib/elements/question/question-abstract';
import { QuestionContainerComponent } from '#lib/elements/question/question-container.component';
import { QuestionLabelComponent } from '#lib/elements/question/question-label.component';
import { TextFieldDirective } from '#lib/elements/question/text-field.directive';
import { Config } from '#lib/shared/config';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import type { LabelAndTextQuestion } from './label-and-text-question.definition';

/** How a browser names the keyboards. */
const INPUT_MODES: Record<string, string | undefined> = {
  datetime: 'tel',
  number: 'decimal',
  url: 'url',
  email: 'email',
  phone: 'tel',
};

/** A text field under its label. */
@Component({
  selector: 'app-label-and-text-cmp',
  imports: [
    ElementConfigNameDirective,
    ErrorDisplayComponent,
    QuestionContainerComponent,
    QuestionLabelComponent,
    TextFieldDirective,
  ],
  templateUrl: './label-and-text.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelAndTextComponent extends QuestionAbstract<LabelAndTextQuestion, FormControl> {
  protected readonly configParametersService = inject(ConfigParametersService);
  protected readonly getPartId = getPartId;
  protected readonly platformStyle = Config.IS_WEB
    ? 'default-input'
    : 'input input-border mat-text-field';

  protected get inputMode(): string | null {
    return (!Config.IS_WEB && INPUT_MODES[this.question.keyboardType]) || null;
  }
}
