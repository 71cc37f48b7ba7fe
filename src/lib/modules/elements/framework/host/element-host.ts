import {
  ChangeDetectorRef,
  EnvironmentInjector,
  ErrorHandler,
  Injector,
  inject,
} from '@angular/core';
import type { ComponentRef, Type } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { Subscription } from 'rxjs';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import type { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import { NOT_IN_FORM } from '#lib/elements/framework/place';
import type { Place, PlacedQuestion, ShownQuestion } from '#lib/elements/framework/place';
import { Config } from '#lib/shared/config';
import { AwaitedKindService } from './awaited-kind.service';
import { canWait } from './can-wait';
import { DisplayConditionService } from './display-condition.service';
import { isDisplayed, isMissingOnPhones } from './is-displayed';
import { showComponent } from './show-component';

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type BlockComponent = BlockAbstract & { ngOnChanges?(): void };

/** What the hosts of neighbouring elements share. It is made in an injection context. */
export class HostSurroundings {
  readonly designer = inject(PageDesigner, { optional: true });
  readonly injector = inject(Injector);
  readonly environmentInjector = inject(EnvironmentInjector);
}

/**
 * Shows one element while its condition holds: a block by the component of its kind, a question as the
 * form around it does. A page has thousands, so an element costs only what it asks for. That is why
 * this is no component with a view of its own, and why it checks what it shows itself.
 */
export class ElementHost implements PlacedQuestion {
  elementDefinition!: ElementDefinitionAbstract;
  place!: Place;

  /** What the condition gave last. */
  display: unknown = false;

  /** Undefined until the first check. */
  private isShown?: boolean;
  /** What is shown: a block or a question. */
  private block?: ComponentRef<BlockComponent>;
  private question?: ShownQuestion;
  private condition?: Subscription;
  private updates?: Subscription;
  private awaitedKind?: Subscription;

  constructor(
    readonly host: HTMLElement,
    private readonly surroundings: HostSurroundings,
  ) {}

  /** Takes over another piece or place. */
  update(): void {
    this.surroundings.designer?.markElement(this.host, this.elementDefinition);
    this.followCondition();
    this.updateBlockInputs();
    this.question?.update();
    if (this.elementDefinition.updateOnEvent && !this.updates) {
      const { dynamicEvents } = this.surroundings.injector.get(TransferService);
      this.updates = this.elementDefinition.signalUpdatesOn(dynamicEvents).subscribe();
    }
  }

  /** Lets the screen follow. */
  check(): void {
    const isShown = this.surroundings.designer?.isEditing() || isDisplayed(this.display);
    try {
      if (isShown !== this.isShown) {
        this.isShown = isShown;
        this.toggleContent();
      }
      this.block?.hostView.detectChanges();
      this.question?.check();
    } catch (error) {
      // An element that fails must not take the rest of the page with it.
      this.removeContent();
      this.surroundings.designer?.showFailure(this.host, this.elementDefinition, error);
      this.surroundings.injector.get(ErrorHandler).handleError(error);
    }
  }

  destroy(): void {
    this.condition?.unsubscribe();
    this.updates?.unsubscribe();
    this.awaitedKind?.unsubscribe();
    this.place.viewQueue?.leave(this.host);
    this.block?.destroy();
    this.question?.destroy();
  }

  /** The control of a question in its form. */
  get questionForm(): AbstractControl | null {
    const { elementType, key } = this.elementDefinition as QuestionDefinitionAbstract;
    return (elementType === 'question' && this.place.form?.controls[key ?? '']) || null;
  }

  isDue(): boolean {
    const { elementDefinition: element, place } = this;
    return (
      !place.viewQueue ||
      !canWait(element) ||
      this.surroundings.designer !== null ||
      place.viewQueue.enter(this.host, element.kindComponent, () => this.showWaiting())
    );
  }

  private showWaiting(): void {
    this.isShown = this.question && this.isShown;
    this.question?.update();
    this.check();
  }

  private followCondition(): void {
    this.condition?.unsubscribe();
    if (!this.elementDefinition.dynamicCondition || this.place.configTemplate) {
      this.setDisplay(true);
      return;
    }
    this.condition = this.surroundings.injector
      .get(DisplayConditionService)
      .watch(this)
      .subscribe((display) => {
        if (display !== this.display) {
          this.setDisplay(display);
          // A form may change while the screen is being checked, after this element had its turn.
          this.surroundings.injector.get(ChangeDetectorRef).markForCheck();
        }
      });
  }

  private setDisplay(display: unknown): void {
    this.display = display;
    this.question?.followDisplay();
    this.surroundings.designer?.markMissing(this.host, isMissingOnPhones(display));
  }

  private toggleContent(): void {
    if (!this.isShown) {
      this.removeContent();
      // The control may still be on from before, when the question left together with its container.
      this.place.questions?.switchOff(this);
      return;
    }
    const { elementType, kindComponent, relatedComponent } = this.elementDefinition;
    if (kindComponent && !relatedComponent) {
      this.awaitedKind = this.surroundings.injector
        .get(AwaitedKindService)
        .wait(kindComponent, this.host)
        .subscribe(() => this.showAwaited());
    } else if (elementType === 'question') {
      this.showQuestion();
    } else if (elementType === 'block' && relatedComponent && this.isDue()) {
      this.block = showComponent(
        relatedComponent as Type<BlockComponent>,
        this.host,
        this.surroundings.injector,
        this.surroundings.environmentInjector,
      );
      this.updateBlockInputs();
    }
  }

  private showAwaited(): void {
    this.isShown = undefined;
    this.surroundings.injector.get(ChangeDetectorRef).markForCheck();
  }

  private showQuestion(): void {
    this.question = this.place.questions?.show(this, this.host, this.surroundings.injector);
    if (!this.question) {
      this.host.textContent = Config.IS_WEB ? NOT_IN_FORM : '';
    }
  }

  private removeContent(): void {
    this.awaitedKind?.unsubscribe();
    this.place.viewQueue?.leave(this.host);
    this.block?.destroy();
    this.block = undefined;
    this.question?.destroy();
    this.question = undefined;
    this.host.replaceChildren();
  }

  /** Hands everything over again, whatever changed. */
  private updateBlockInputs(): void {
    const block = this.block?.instance;
    if (block) {
      block.elementDefinition = this.elementDefinition;
      block.takePlace(this.place);
      block.ngOnChanges?.();
    }
  }
}
