/*
 * Fills the host element once, at init: the label goes through the translation service and the
 * result becomes the element's text. A later change of the input does not write the text again.
 */
import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { OnDestroy, OnInit } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Subscription } from 'rxjs';
import type { QuestionDefinitionAbstract } from './question-definition-abstract';

/** Writes the label of a question into its element, with a star when the question wants an answer. */
@Directive({ selector: '[appQuestionLabel]' })
export class QuestionLabelDirective implements OnInit, OnDestroy {
  @Input({ required: true }) appQuestionLabel!: QuestionDefinitionAbstract;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly translateService = inject(TranslateService);
  /**
   * Starts closed, so destroying a question without a label has something to unsubscribe from.
   */
  private translation = Subscription.EMPTY;

  ngOnInit(): void {
    const { label, required } = this.appQuestionLabel;
    if (label) {
      this.translation = this.translateService.get(label).subscribe((text: string) => {
        // Only the boolean `true` adds the star: "Name" becomes "Name *", while any other truthy
        // value leaves "Name".
        this.host.nativeElement.textContent = required === true ? `${text} *` : text;
      });
    }
  }

  ngOnDestroy(): void {
    this.translation.unsubscribe();
  }
}
