import { Directive, inject } from '@angular/core';
import type { OnChanges, OnInit } from '@angular/core';
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigLocalStorageService } from '#lib/config-management/loading/config-local-storage.service';
import { EvalService } from '#lib/dynamic/services/eval.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ShownText } from '#lib/elements/framework/shown-text';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import type { SubText } from '#lib/elements/sub-text/sub-text.definition';
import type { LabelDefinition } from './label.definition';

/** Tells on each label which code package runs. */
const BUILD_MARKER = 'TEST1 ';

/** Shows a text, or several runs of text. */
@Directive()
export abstract class LabelCommonComponent
  extends BlockAbstract<LabelDefinition>
  implements OnChanges, OnInit
{
  displayedText!: Observable<unknown>;
  addTestLabel = true;

  private readonly evalService = inject(EvalService);
  private readonly configLocalStorage = inject(ConfigLocalStorageService);
  private readonly translator = inject(TextTranslatorService);

  private readonly ownText = new ShownText(this.translator);
  protected runs: { subText: SubText; shown: ShownText }[] = [];

  ngOnInit(): void {
    if (this.configLocalStorage.getLoadingCodeMode() === 'localLazyLoad') {
      this.addTestLabel = false;
    }
  }

  ngOnChanges(): void {
    this.updateText();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.stopTexts();
  }

  override update(): void {
    console.log('update text !');
    this.updateText();
  }

  updateText(): void {
    this.stopTexts();
    const { text, evalText, subTexts } = this.elementDefinition;
    if (!evalText) {
      this.displayedText = of(text);
    } else if (this.configTemplate) {
      this.displayedText = of(evalText);
    } else {
      this.displayedText = this.evalService.getValue(evalText, { pageData: this.pageData });
    }
    this.ownText.follow(this.displayedText);
    this.runs = subTexts.map((subText) => {
      subText.computeDisplayedText(this.pageData);
      const shown = new ShownText(this.translator);
      shown.follow(subText.displayedText);
      return { subText, shown };
    });
  }

  protected get text(): string {
    return this.addTestLabel ? BUILD_MARKER + this.ownText.text : this.ownText.text;
  }

  private stopTexts(): void {
    this.ownText.stop();
    this.runs.forEach(({ shown }) => shown.stop());
  }
}
