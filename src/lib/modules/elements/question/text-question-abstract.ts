import { Directive, inject } from '@angular/core';
import type { FormControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ControlState } from './control-state';
import { QuestionAbstract } from './question-abstract';

/** A question whose answer is a text. */
@Directive()
export abstract class TextQuestionAbstract<
  Definition extends QuestionDefinitionAbstract,
> extends QuestionAbstract<Definition, FormControl> {
  protected readonly translator = inject(TextTranslatorService);
  private readonly controlState = new ControlState();
  private textVersion?: number;

  /** A letter typed into one question changes nothing about the hundreds of others in its form. */
  override hasToBeChecked(): boolean {
    const hasNewTexts = this.textVersion !== this.translator.version;
    this.textVersion = this.translator.version;
    // The designer edits pieces in place.
    const mayBeEdited = EnvironmentLoader.env.configDisplay;
    return this.controlState.hasChanged(this.questionForm) || hasNewTexts || mayBeEdited;
  }
}
