import {
  ChangeDetectorRef,
  Directive,
  ElementRef,
  EnvironmentInjector,
  ErrorHandler,
  Injector,
  Input,
  createComponent,
  inject,
  inputBinding,
} from '@angular/core';
import type {
  Binding,
  ComponentRef,
  DoCheck,
  OnChanges,
  OnDestroy,
  OnInit,
  Type,
} from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { BehaviorSubject } from 'rxjs';
import type { Subscription } from 'rxjs';
import { ConfigParametersService } from '#lib/config-management/loading/config-parameters.service';
import type { FormData, PageData } from '#lib/dynamic/services/context';
import { TransferService } from '#lib/dynamic/services/transfer.service';
import type { QuestionDefinitionAbstract } from '#lib/elements/question/question-definition-abstract';
import type { DocumentRecord } from '#lib/storage/database/document-types';
import type { BlockAbstract } from './block-abstract';
import { DisplayConditionService } from './display-condition.service';
import type { ElementDefinitionAbstract } from './element-definition-abstract';
import { isDisplayed } from './is-displayed';
import { QuestionComponent } from './question.component';

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type BlockComponent = BlockAbstract & { ngOnChanges?(): void };

/**
 * Shows one element while its condition holds: a block by the component of its kind, a question by
 * the question host. A page has thousands, so an element costs only what it asks for. That is why
 * this is no component with a view of its own, and why it checks what it shows itself.
 */
@Directive({
  selector: 'app-element',
  host: { '[attr.level]': 'level' },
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

  private readonly configParametersService = inject(ConfigParametersService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly environmentInjector = inject(EnvironmentInjector);

  private isInDesigner = false;
  private isShown = false;
  private content?: ComponentRef<unknown>;
  /** The content, when the element is a block. */
  private block?: BlockComponent;
  private condition?: Subscription;
  private updates?: Subscription;

  ngOnChanges(): void {
    this.followCondition();
    this.updateBlockInputs();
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
      this.isInDesigner = isInDesigner;
      this.host.classList.toggle('in-designer', isInDesigner);
    }
    const isShown = isInDesigner || isDisplayed(this.displayObs.value);
    try {
      if (isShown !== this.isShown) {
        this.isShown = isShown;
        this.toggleContent();
      }
      this.content?.changeDetectorRef.detectChanges();
    } catch (error) {
      // An element that fails must not take the rest of the page with it.
      this.removeContent();
      this.injector.get(ErrorHandler).handleError(error);
    }
  }

  ngOnDestroy(): void {
    this.condition?.unsubscribe();
    this.updates?.unsubscribe();
    this.content?.destroy();
  }

  /** The control of a question in its form. */
  get questionForm(): AbstractControl | null {
    const { elementType, key } = this.elementDefinition as QuestionDefinitionAbstract;
    return (elementType === 'question' && this.form?.controls[key ?? '']) || null;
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
    const { elementType, relatedComponent } = this.elementDefinition;
    if (!this.isShown) {
      this.removeContent();
    } else if (elementType === 'question') {
      this.createContent(QuestionComponent, this.getQuestionBindings());
    } else if (elementType === 'block' && relatedComponent) {
      this.block = this.createContent(relatedComponent as Type<BlockComponent>);
      this.updateBlockInputs();
    }
  }

  private createContent<Content>(component: Type<Content>, bindings?: Binding[]): Content {
    const content = createComponent(component, {
      environmentInjector: this.environmentInjector,
      elementInjector: this.injector,
      bindings,
    });
    this.content = content;
    this.host.append(content.location.nativeElement);
    return content.instance;
  }

  private removeContent(): void {
    this.content?.destroy();
    this.content = undefined;
    this.block = undefined;
    this.host.replaceChildren();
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

  private getQuestionBindings(): Binding[] {
    return [
      inputBinding('question', () => this.elementDefinition),
      inputBinding('displayObs', () => this.displayObs),
      inputBinding('level', () => this.level),
      inputBinding('pageData', () => this.pageData),
      inputBinding('levelForm', () => this.levelForm),
      inputBinding('questionForm', () => this.questionForm),
      inputBinding('formData', () => this.formData),
      inputBinding('baseDocument', () => this.baseDocument),
    ];
  }
}
