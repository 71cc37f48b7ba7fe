import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ErrorHandler,
  Input,
  ViewChild,
  ViewContainerRef,
  inject,
} from '@angular/core';
import type { DoCheck, OnChanges, OnDestroy, OnInit, Type } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { BehaviorSubject, Subscription, skip } from 'rxjs';
import { ConfigParametersService } from '#lib/config-management/loading/config-parameters.service';
import type { FormData, PageData } from '#lib/dynamic/services/context';
import type { QuestionDefinitionAbstract } from '#lib/elements/question/question-definition-abstract';
import type { DocumentRecord } from '#lib/storage/database/document-types';
import { EvalService } from '#lib/dynamic/services/eval.service';
import { TransferService } from '#lib/dynamic/services/transfer.service';
import { Config } from '#lib/shared/config';
import type { BlockAbstract } from './block-abstract';
import type { ElementDefinitionAbstract } from './element-definition-abstract';
import { isDisplayed } from './is-displayed';
import { QuestionComponent } from './question.component';

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type BlockComponent = BlockAbstract & { ngOnChanges?(): void };

/**
 * Shows one element while its condition holds: a block by the component of its kind, a question by
 * the question host. A page has thousands, so an element costs only what it asks for.
 */
@Component({
  selector: 'app-element',
  imports: [QuestionComponent],
  templateUrl: './element.component.html',
  host: {
    '[attr.level]': 'level',
    '[class.in-designer]': 'configParametersService.isConfig()',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ElementComponent implements OnChanges, OnInit, DoCheck, OnDestroy {
  @Input({ required: true }) elementDefinition!: ElementDefinitionAbstract;
  @Input() level!: number;
  /** Lacking only in a template of the designer. */
  @Input() pageData?: PageData;
  /** The form group of the element's own level, such as that of one item of a collection. */
  @Input() levelForm?: FormGroup;
  @Input() form?: FormGroup;
  @Input() formData?: FormData;
  @Input() baseDocument?: DocumentRecord;
  /** Whether the designer shows the element as part of a template, whatever its condition. */
  @Input() configTemplate = false;

  /** What the condition gave last. */
  readonly displayObs = new BehaviorSubject<unknown>(false);

  protected readonly configParametersService = inject(ConfigParametersService);
  protected isShown = false;

  @ViewChild('block', { read: ViewContainerRef, static: true })
  private readonly blockContainer!: ViewContainerRef;
  private readonly evalService = inject(EvalService);
  private readonly transferService = inject(TransferService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly changeDetector = inject(ChangeDetectorRef);

  private block?: BlockComponent;
  private updates?: Subscription;
  private conditionTriggers?: Subscription;
  private evaluation?: Subscription;

  ngOnChanges(): void {
    this.setUpCondition();
    this.updateBlockInputs();
  }

  ngOnInit(): void {
    if (this.elementDefinition.updateOnEvent) {
      this.updates = this.elementDefinition
        .signalUpdatesOn(this.transferService.dynamicEvents)
        .subscribe();
    }
  }

  ngDoCheck(): void {
    const isShown = this.hasToBeShown();
    if (isShown === this.isShown) {
      return;
    }
    this.isShown = isShown;
    if (!isShown) {
      this.removeBlock();
    } else if (this.elementDefinition.elementType === 'block') {
      this.createBlock();
    }
  }

  ngOnDestroy(): void {
    this.updates?.unsubscribe();
    this.conditionTriggers?.unsubscribe();
    this.evaluation?.unsubscribe();
  }

  /** The element, when it is a question. */
  protected get question(): QuestionDefinitionAbstract | null {
    const { elementDefinition } = this;
    return elementDefinition.elementType === 'question'
      ? (elementDefinition as QuestionDefinitionAbstract)
      : null;
  }

  /** The control of a question in its form. */
  protected get questionForm(): AbstractControl | null {
    return (this.question && this.form?.controls[this.question.key ?? '']) || null;
  }

  private hasToBeShown(): boolean {
    return isDisplayed(this.displayObs.value) || this.configParametersService.isConfig();
  }

  private createBlock(): void {
    const component = this.elementDefinition.relatedComponent as Type<BlockComponent> | undefined;
    if (component) {
      const onError = (error: Error) => this.dropFailedBlock(error);
      this.block = this.blockContainer.createComponent(component, { onError }).instance;
      this.updateBlockInputs();
    }
  }

  /** An element that cannot be shown must not take the rest of the page with it. */
  private dropFailedBlock(error: Error): void {
    this.removeBlock();
    this.errorHandler.handleError(error);
  }

  private removeBlock(): void {
    this.block = undefined;
    this.blockContainer.clear();
  }

  /** Hands everything over again, whatever changed. A form keeps to its own data. */
  private updateBlockInputs(): void {
    const { block } = this;
    if (!block) {
      return;
    }
    block.configTemplate = this.configTemplate;
    block.elementDefinition = this.elementDefinition;
    block.pageData = this.pageData as PageData;
    block.level = this.level;
    if (this.elementDefinition.className !== 'Form') {
      block.formData = this.formData ?? block.formData;
      block.form = this.form ?? block.form;
      block.baseDocument = this.baseDocument ?? block.baseDocument;
    }
    block.ngOnChanges?.();
  }

  private setUpCondition(): void {
    this.conditionTriggers?.unsubscribe();
    this.evaluation?.unsubscribe();
    const { dynamicCondition, checkConditionOnlyOnce } = this.elementDefinition;
    if (!dynamicCondition) {
      this.displayObs.next(true);
      return;
    }
    this.evaluateCondition(dynamicCondition);

    const evaluateAgain = () => this.evaluateCondition(dynamicCondition);
    const triggers = new Subscription();
    if (Config.IS_WEB) {
      triggers.add(ConfigParametersService.state.pipe(skip(1)).subscribe(evaluateAgain));
    }
    if (!checkConditionOnlyOnce) {
      triggers.add(this.transferService.dynamicEvents.subscribe(evaluateAgain));
      triggers.add(this.form?.root.valueChanges.subscribe(evaluateAgain));
    }
    this.conditionTriggers = triggers;
  }

  private evaluateCondition(condition: string): void {
    if (this.configTemplate) {
      this.displayObs.next(true);
      return;
    }
    // A value may change the form, and so lead here again before `subscribe` returns.
    this.evaluation?.unsubscribe();
    const evaluation = new Subscription();
    this.evaluation = evaluation;
    const bindings = {
      pageData: this.pageData,
      globalForm: this.form?.root ?? null,
      questionForm: this.questionForm,
    };
    evaluation.add(
      this.evalService.getValue(condition, bindings).subscribe((display) => {
        if (display !== this.displayObs.value) {
          this.displayObs.next(display);
          this.changeDetector.markForCheck();
        }
      }),
    );
  }
}
