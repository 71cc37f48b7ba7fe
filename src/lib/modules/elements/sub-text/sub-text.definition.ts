import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import type { PageData } from '#lib/config-forms/definitions/context';
import {
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** One run of a label's text, with a style of its own. */
@DefinitionExtends('ConfigHelper')
export class SubText extends ConfigHelper {
  @InheritableProperty()
  text!: string | null;

  /** An expression that gives the text instead of `text`. */
  @InheritableProperty()
  evalText!: string | null;

  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  /** The text for the page data that was asked for last: the rows of a list share this piece. */
  displayedText!: Observable<unknown>;

  computeDisplayedText(pageData: PageData): void {
    this.displayedText = this.evalText
      ? this.getService('evalService').getValue(this.evalText, { pageData })
      : of(this.text);
  }

  override get className(): string {
    return 'SubText';
  }
}
