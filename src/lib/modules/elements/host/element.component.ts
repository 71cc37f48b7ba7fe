import {
  ChangeDetectorRef,
  Directive,
  ElementRef,
  EnvironmentInjector,
  ErrorHandler,
  Injector,
  Input,
  inject,
} from '@angular/core';
import type { DoCheck, OnChanges, OnDestroy, OnInit, Type } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { BehaviorSubject } from 'rxjs';
import type { Subscription } from 'rxjs';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import type { DocumentRecord } from '#lib/documents/document-types';
import { TransferService } from '#lib/dynamic/transfer/transfer.service';
import type { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { QuestionSwitchService } from '#lib/elements/question/question-switch.service';
import { DisplayConditionService } from './display-condition.service';
import { isDisplayed } from './is-displayed';
import { QuestionComponent } from './question-host';
import { showComponent } from './shown-component';
import type { ShownComponent } from './shown-component';

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type BlockComponent = BlockAbstract & { ngOnChanges?(): void };

/**
 * Shows one element while its condition holds: a block by the component of its kind, a question by
 * the question host. A page has thousands, so an element costs only what it asks for. That is why
 * this is no component with a view of its own, and why it checks what it shows itself.
 */
@Directive({ selector: 'app-element' })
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

  private readonly configParametersService = inject(ConfigParametersService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly environmentInjector = inject(EnvironmentInjector);

  private isInDesigner = false;
  /** Undefined until the first check. */
  private isShown?: boolean;
  /** What is shown: a block or a question. */
  private block?: ShownComponent<BlockComponent>;
  private question?: QuestionComponent;
  private condition?: Subscription;
  private updates?: Subscription;

  ngOnChanges(): void {
    this.followCondition();
    this.updateBlockInputs();
    this.question?.update();
  }

  ngOnInit(): void {
    if (this.elementDefinition.updateOnEvent) {
      const { dynamicEvents } = this.injector.get(TransferService);
      this.updates = this.elementDefinition.signalUpdatesOn(dynamicEvents).subscribe();
    }
  }

  ngDoCheck(): void {
    const isInDesigner = this.configParametersService.isConfig();
    if (isInDesigner !== this.isInDesigner) {
      this.markForDesigner(isInDesigner);
    }
    const isShown = isInDesigner || isDisplayed(this.displayObs.value);
    try {
      if (isShown !== this.isShown) {
        this.isShown = isShown;
        this.toggleContent();
      }
      this.block?.view.detectChanges();
      this.question?.check();
    } catch (error) {
      // An element that fails must not take the rest of the page with it.
      this.removeContent();
      this.injector.get(ErrorHandler).handleError(error);
    }
  }

  ngOnDestroy(): void {
    this.condition?.unsubscribe();
    this.updates?.unsubscribe();
    this.block?.view.destroy();
    this.question?.destroy();
  }

  /** The control of a question in its form. */
  get questionForm(): AbstractControl | null {
    const { elementType, key } = this.elementDefinition as QuestionDefinitionAbstract;
    return (elementType === 'question' && this.form?.controls[key ?? '']) || null;
  }

  private markForDesigner(isInDesigner: boolean): void {
    this.isInDesigner = isInDesigner;
    this.host.classList.toggle('in-designer', isInDesigner);
    this.host.setAttribute('level', String(this.level));
  }

  private followCondition(): void {
    this.condition?.unsubscribe();
    if (!this.elementDefinition.dynamicCondition || this.configTemplate) {
      this.displayObs.next(true);
      return;
    }
    this.condition = this.injector
      .get(DisplayConditionService)
      .watch(this)
      .subscribe((display) => {
        if (display !== this.displayObs.value) {
          this.displayObs.next(display);
          // A form may change while the screen is being checked, after this element had its turn.
          this.injector.get(ChangeDetectorRef).markForCheck();
        }
      });
  }

  private toggleContent(): void {
    const { host, injector, environmentInjector } = this;
    const { elementType, relatedComponent } = this.elementDefinition;
    if (!this.isShown) {
      this.removeContent();
      this.switchOff();
    } else if (elementType === 'question') {
      this.question = new QuestionComponent(this, host, injector, environmentInjector);
    } else if (elementType === 'block' && relatedComponent) {
      const component = relatedComponent as Type<BlockComponent>;
      this.block = showComponent(component, host, injector, environmentInjector);
      this.updateBlockInputs();
    }
  }

  /** The control may still be on from before, when the question left together with its container. */
  private switchOff(): void {
    if (this.questionForm?.enabled) {
      this.environmentInjector.get(QuestionSwitchService).hide(this);
    }
  }

  private removeContent(): void {
    this.block?.view.destroy();
    this.block = undefined;
    this.question?.destroy();
    this.question = undefined;
    this.host.replaceChildren();
  }

  /** Hands everything over again, whatever changed. A form keeps to its own data. */
  private updateBlockInputs(): void {
    const block = this.block?.component;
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
}
