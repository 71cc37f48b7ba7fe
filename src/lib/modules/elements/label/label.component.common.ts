/*
 * Holds what the web and phone labels share: it decides whether a label shows its own text or its
 * runs, and keeps a `ShownText` for each run. Every change of inputs leads to `updateText`, which
 * lets the base class refresh the own text and then builds `runs` anew. What a run follows is
 * stopped before each rebuild and on destroy.
 */
import { Directive, inject } from '@angular/core';
import type { OnChanges } from '@angular/core';
import { ShownText } from '#lib/elements/framework/shown-text';
import { TextBlockAbstract } from '#lib/elements/framework/text-block-abstract';
import type { SubText } from '#lib/elements/sub-text/sub-text.definition';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { BUILD_MARKER } from './build-marker';
import type { LabelDefinition } from './label.definition';

/** Shows a text, or several runs of text in its place. */
@Directive()
export abstract class LabelCommonComponent
  extends TextBlockAbstract<LabelDefinition>
  implements OnChanges
{
  protected runs: { subText: SubText; displayedText: ShownText }[] = [];
  private readonly buildMarker = inject(BUILD_MARKER);

  ngOnChanges(): void {
    this.updateText();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.stopRuns();
  }

  override update(): void {
    console.log('update text !');
    super.update();
  }

  override updateText(): void {
    super.updateText();
    // Has to come before `runs` is replaced, because a run that drops out could not be reached any
    // more to be stopped.
    this.stopRuns();
    const runsBefore = this.runs;
    this.runs = withoutDismissed(this.elementDefinition.subTexts).map((subText) => {
      subText.computeDisplayedText(this.pageData);
      // The same `SubText` object keeps its `ShownText`, so its old text can stay until a new
      // value arrives.
      const runBefore = runsBefore.find((run) => run.subText === subText);
      const displayedText = runBefore?.displayedText ?? new ShownText(this.translator);
      displayedText.follow(subText.displayedText);
      return { subText, displayedText };
    });
  }

  protected get text(): string {
    return this.runs.length === 0 ? this.buildMarker + this.displayedText.text : '';
  }

  private stopRuns(): void {
    this.runs.forEach(({ displayedText }) => displayedText.stop());
  }
}
