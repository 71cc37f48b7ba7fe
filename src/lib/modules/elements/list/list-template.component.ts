import {
  ChangeDetectorRef,
  Directive,
  ElementRef,
  Injector,
  Input,
  afterNextRender,
  inject,
} from '@angular/core';
import type { OnChanges, OnDestroy, SimpleChanges } from '@angular/core';
import { finalize } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { tellFailure } from '#lib/actions/framework/tell-failure';
import type { Action } from '#lib/config-forms/definitions/action';
import { Context } from '#lib/config-forms/definitions/context';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { StoredDocument } from '#lib/documents/document-types';
import type { PressAction } from '#lib/elements/press-action/press-action.definition';
import { PressActionService } from '#lib/elements/press-action/press-action.service';
import { Config } from '#lib/shared/config';
import { AvoidTapOnParentService } from '#lib/shared/utils/avoid-tap-on-parent.service';
import { NearRows } from './near-rows';

/** One row of a list: shows a document, and turns presses on it into runs of actions. */
@Directive()
export abstract class ListTemplateComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) document!: StoredDocument;
  /** A copy of its own, which holds the document. */
  @Input({ required: true }) pageData!: PageData;
  @Input({ required: true }) elements!: ElementDefinitionAbstract[];
  @Input() tapAction: PressAction | null = null;
  @Input() longPressAction: PressAction | null = null;

  dialogOpened = false;

  private readonly actionService = inject(ActionService);
  private readonly pressActionService = inject(PressActionService);
  private readonly avoidTapOnParentService = inject(AvoidTapOnParentService);
  private readonly nearRows = inject(NearRows);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    this.nearRows.add(this.element, inject(ChangeDetectorRef));
  }

  ngOnChanges({ pageData }: SimpleChanges<ListTemplateComponent>): void {
    if (pageData && this.element.contains(document.activeElement)) {
      this.keepFocus();
    }
  }

  ngOnDestroy(): void {
    this.nearRows.remove(this.element);
    this.avoidTapOnParentService.removeIgnoreTap();
  }

  onTap(): void {
    if (this.tapAction) {
      this.executeAction(this.tapAction);
    }
  }

  onLongPress(): void {
    if (this.longPressAction && !this.dialogOpened) {
      this.executeAction(this.longPressAction);
    }
  }

  executeAction(pressAction: PressAction): void {
    if (pressAction.type === 'action') {
      this.manageActionAction(pressAction);
    } else if (pressAction.type === 'dialog') {
      this.manageDialogAction(pressAction);
    } else if (Config.IS_WEB) {
      throw new Error(`action type should be "action" or "dialog", not ${pressAction.type}`);
    }
  }

  manageActionAction({ actions }: { actions: Action[] }): void {
    this.actionService.executeActions(actions, this.getContext()).pipe(tellFailure()).subscribe();
  }

  manageDialogAction(pressAction: PressAction): void {
    const answers = this.pressActionService.openDialog(pressAction);
    this.dialogOpened = true;
    answers
      .pipe(finalize(() => (this.dialogOpened = false)))
      .subscribe((choices) =>
        choices.forEach(({ actionList }) => this.manageActionAction(actionList)),
      );
  }

  /** What the actions of one run receive. */
  getContext(): Context {
    return new Context({
      currentRoute: this.pageData.currentRoute,
      previousPageEntryData: this.pageData.entryData,
      OriginElement: 'list',
      selectedDocument: this.document,
    });
  }

  /** The tap as it comes from the screen, which may have been meant for a button in the row. */
  protected onPress(event: Event): void {
    // The way of the tap stays as it was, also when the button is gone once it was pressed.
    const isOnButton = event
      .composedPath()
      .some((place) => place instanceof Element && place.matches('button:not(.app-tap)'));
    if (!isOnButton && !this.avoidTapOnParentService.ignoreTap) {
      this.onTap();
    }
  }

  /** A list that is read again replaces what its rows hold, the button that was just pressed too. */
  private keepFocus(): void {
    const findButtons = () => [...this.element.querySelectorAll('button')];
    const index = findButtons().findIndex((button) => button === document.activeElement);
    afterNextRender(() => findButtons()[index]?.focus({ preventScroll: true }), {
      injector: this.injector,
    });
  }
}
