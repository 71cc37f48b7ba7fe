/*
 * Shows a text question and adapts it to the platform. The base class supplies the question, while
 * the getters here work out the style and the keyboard for the template. A hidden question is
 * taken out of the layout by the host binding on phones only.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ErrorDisplayComponent } from '#lib/elements/framework/question/error-display.component';
import { getLabelText } from '#lib/elements/framework/question/label-text';
import { QuestionContainerComponent } from '#lib/elements/framework/question/question-container.component';
import { SettledQuestionAbstract } from '#lib/elements/framework/question/settled-question-abstract';
import { TextFieldDirective } from '#lib/elements/framework/question/text-field.directive';
import { Config } from '#lib/shared/config';
import { platform } from '#platform';
import type { TextboxQuestion } from './textbox-question.definition';

/** A text field that holds its own label while it is empty. */
@Component({
  selector: 'app-textbox-cmp',
  imports: [ErrorDisplayComponent, QuestionContainerComponent, TextFieldDirective],
  templateUrl: './text-box.component.html',
  styleUrl: '../framework/question/growing-field.css',
  host: { '[style.display]': "isPhone && question.hidden ? 'none' : null" },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextBoxComponent extends SettledQuestionAbstract<TextboxQuestion> {
  /**
   * Read once for each component, so the platform has to be set before the first one is made.
   */
  protected readonly isPhone = Config.IS_MOBILE_NATIVE;
  /**
   * A template reaches only members of its class, hence the field for an imported function.
   */
  protected readonly getLabelText = getLabelText;
  private readonly isIos = platform.device.description.os === 'iOS';

  protected get textStyle(): string {
    const style = this.question.textStyle ?? '';
    // A question without a style gives an empty text on a phone and just `default-input` in a
    // browser, never the word "null".
    return this.isPhone ? style : `default-input ${style}`;
  }

  /** On an iPhone, the keys of a telephone have neither comma nor minus. */
  protected get inputMode(): string | null {
    // A number question gets `tel` on an Android phone if the question asks for a mobile keyboard,
    // but null on an iPhone. In a browser the result is null for all types.
    const isNumberOnIos = this.question.type === 'number' && this.isIos;
    return this.isPhone && this.question.getKeyBordTypeMobile() && !isNumberOnIos ? 'tel' : null;
  }
}
