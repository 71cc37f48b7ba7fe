/*
 * Keeps the text of a block in a `ShownText`, which translates it when the screen asks. `update`
 * either sets a fixed value or follows the stream of an expression, and destroying the block ends
 * that stream.
 */
import { Directive, inject } from '@angular/core';
import { catchError, of } from 'rxjs';
import type { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { BlockAbstract } from './block-abstract';
import { ShownText } from './shown-text';
import { TextTranslatorService } from './text-translator.service';

type TextBlockDefinition = BlockDefinitionAbstract & {
  text: string | null;
  evalText: string | null;
};

/** A block with a text of its own: a fixed one, or the value of an expression. */
@Directive()
export abstract class TextBlockAbstract<
  Definition extends TextBlockDefinition,
> extends BlockAbstract<Definition> {
  protected readonly translator = inject(TextTranslatorService);
  /**
   * Has to stand below `translator`, since fields are initialised in order.
   */
  protected readonly displayedText = new ShownText(this.translator);

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.displayedText.stop();
  }

  override update(): void {
    this.updateText();
  }

  /** A template of the designer shows the expression itself. */
  updateText(): void {
    const { text, evalText } = this.elementDefinition;
    // An empty expression counts as none, so the fixed text is shown.
    if (!evalText || this.configTemplate) {
      this.displayedText.show(evalText || text);
      return;
    }
    const value = this.injector.get(EvalService).getValue(evalText, { pageData: this.pageData });
    // An error in the stream becomes a text on the screen, and following ends there until the next
    // update.
    this.displayedText.follow(value.pipe(catchError(() => of('Evaluation Error'))));
  }
}
