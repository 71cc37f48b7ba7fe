import { Directive, inject } from '@angular/core';
import type { AbstractControl, FormControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ControlState } from './control-state';
import { QuestionAbstract } from './question-abstract';

/** A question whose screen follows its control and the language, and nothing else unless it says so. */
@Directive()
export abstract class SettledQuestionAbstract<
  Definition extends QuestionDefinitionAbstract,
  Control extends AbstractControl = FormControl,
> extends QuestionAbstract<Definition, Control> {
  protected readonly translator = inject(TextTranslatorService);
  private readonly controlState = new ControlState();
  private textVersion?: number;
  private hasNews = false;

  /** A letter typed into one question changes nothing about the hundreds of others in its form. */
  override hasToBeChecked(): boolean {
    const hasNewTexts = this.textVersion !== this.translator.version;
    this.textVersion = this.translator.version;
    // The designer edits pieces in place.
    const mayBeEdited = EnvironmentLoader.env.configDisplay;
    const hasNews = this.hasNews;
    this.hasNews = false;
    return this.controlState.hasChanged(this.questionForm) || hasNewTexts || hasNews || mayBeEdited;
  }

  /** Something else has changed that the screen shows. */
  protected markForCheck(): void {
    this.hasNews = true;
  }
}
