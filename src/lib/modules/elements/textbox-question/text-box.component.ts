import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { ConfigParametersService } from '#lib/config-management/loading/config-parameters.service';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { ErrorDisplayComponent } from '#lib/elements/question/error-display.component';
import { QuestionAbstract } from '#lib/elements/question/question-abstract';
import { QuestionContainerComponent } from '#lib/elements/question/question-container.component';
import { TextFieldDirective } from '#lib/elements/question/text-field.directive';
import { Config } from '#lib/shared/config';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import type { TextboxQuestion } from './textbox-question.definition';

/** A text field that holds its own label while it is empty. */
@Component({
  selector: 'app-textbox-cmp',
  imports: [
    ElementConfigNameDirective,
    ErrorDisplayComponent,
    QuestionContainerComponent,
    TextFieldDirective,
  ],
  templateUrl: './text-box.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextBoxComponent extends QuestionAbstract<TextboxQuestion, FormControl> {
  protected readonly isWeb = Config.IS_WEB;
  protected readonly configParametersService = inject(ConfigParametersService);
  private readonly translator = inject(TextTranslatorService);

  protected get hint(): string {
    const { label, required } = this.question;
    const text = this.translator.translate(label);
    return label && required === true ? `${text} *` : text;
  }
}
