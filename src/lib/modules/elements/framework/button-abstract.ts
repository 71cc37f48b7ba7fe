import { Directive, Input, ViewContainerRef, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { defer, finalize } from 'rxjs';
import type { Subscription } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { tellFailure } from '#lib/actions/framework/tell-failure';
import { Context } from '#lib/config-forms/definitions/context';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { DocumentRecord } from '#lib/documents/document-types';
import { Config } from '#lib/shared/config';
import { AvoidTapOnParentService } from '#lib/shared/utils/avoid-tap-on-parent.service';
import type { ButtonDefinitionAbstract } from './button-definition-abstract';
import { getFormValue } from './form-value';
import { addTextAlignmentClass, addTextWrapClass } from './style-classes';
import { TextBlockAbstract } from './text-block-abstract';

const TAP_STYLE_TIME = 100;
/** Lets the tap style reach the screen before the actions keep it busy. */
const RUN_DELAY = 20;

/** Turns a press into one run of the button's actions. */
@Directive()
export abstract class ButtonAbstract<
  Definition extends ButtonDefinitionAbstract = ButtonDefinitionAbstract,
>
  extends TextBlockAbstract<Definition>
  implements OnInit
{
  // A question that shows the button itself has no element host, and hands over inputs.
  @Input() declare elementDefinition: Definition;
  @Input() declare pageData: PageData;
  @Input() declare level: number;
  /** Members for the context of the actions. */
  @Input() extraContext?: Partial<Context>;

  /** From an accepted press until its actions have reported or failed. */
  disabled = false;
  tapInProgress = false;

  protected formUpdates?: Subscription;
  private readonly avoidTapOnParentService = inject(AvoidTapOnParentService);
  private tapStyleTimer?: ReturnType<typeof setTimeout>;

  ngOnInit(): void {
    if (Config.IS_WEB) {
      addTextWrapClass(this.elementDefinition);
      addTextAlignmentClass(this.elementDefinition);
    }
    this.updateText();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.formUpdates?.unsubscribe();
    clearTimeout(this.tapStyleTimer);
    this.avoidTapOnParentService.removeIgnoreTap();
  }

  /** The press as it comes from the screen. A row around the button has to leave it alone. */
  protected onPress(): void {
    this.avoidTapOnParentService.temporarilyIgnoreTap();
    this.tap();
  }

  tap(): void {
    if (this.disabled) {
      return;
    }
    this.tapInProgress = true;
    clearTimeout(this.tapStyleTimer);
    this.tapStyleTimer = setTimeout(() => (this.tapInProgress = false), TAP_STYLE_TIME);
    if (!this.isTapValid() || this.elementDefinition.actionList.actions.length === 0) {
      return;
    }
    this.disabled = true;
    if (this.elementDefinition.tapStyle) {
      setTimeout(() => this.exectueAction(), RUN_DELAY);
    } else {
      this.exectueAction();
    }
  }

  exectueAction(): void {
    const { actions } = this.elementDefinition.actionList;
    const actionService = this.injector.get(ActionService);
    defer(() => actionService.executeActions(actions, this.getContext(this.extraContext)))
      .pipe(
        tellFailure(),
        finalize(() => (this.disabled = false)),
      )
      .subscribe(() => (this.disabled = false));
  }

  protected get classes(): string {
    const { style, tapStyle } = this.elementDefinition;
    const shownStyle = (this.tapInProgress && tapStyle) || (style ?? '');
    return `${this.ownClasses} ${shownStyle}`;
  }

  /** Elements in a button have alignments of their own. */
  protected get textAlign(): string | null {
    return this.hasElements ? null : this.elementDefinition.textAlignment;
  }

  /** In a browser a button is always as wide as its container. */
  protected get justifySelf(): string | null {
    return Config.IS_WEB ? null : this.elementDefinition.buttonAlignment;
  }

  private get ownClasses(): string {
    const frame = this.hasElements ? 'element-button' : '';
    if (Config.IS_WEB) {
      return `web-btn ${frame}`;
    }
    return this.elementDefinition.textWrap ? frame : `text-no-wrap ${frame}`;
  }

  private get hasElements(): boolean {
    return this.elementDefinition.elements.length > 0;
  }

  /** Whether an accepted press may run the actions. */
  protected isTapValid(): boolean {
    return true;
  }

  /** What the actions of a press receive. */
  protected getContext(extraContext: Partial<Context> = {}): Context {
    const { document, entryData } = this.pageData;
    return new Context({
      ...this.getOrigin('button'),
      selectedDocument: document,
      ...extraContext,
      // The button does not check the form, and hands on what the page was opened with.
      formData: this.getFormData(false, entryData?.formData?.baseDocument) ?? extraContext.formData,
    });
  }

  protected getOrigin(originElement: string): Partial<Context> {
    return {
      currentRoute: this.pageData.currentRoute,
      previousPageEntryData: this.pageData.entryData,
      OriginElement: originElement,
      OriginVcRef: this.injector.get(ViewContainerRef),
    };
  }

  /** The data of the form as they are now. The record is the form's own: actions write into it. */
  protected getFormData(formInvalid: boolean, baseDocument?: DocumentRecord): FormData | undefined {
    const { form, formData } = this;
    if (formData) {
      formData.formInvalid = formInvalid;
      if (form) {
        formData.inProgressFormValue = getFormValue(form);
      }
      formData.baseDocument = baseDocument ?? formData.baseDocument;
    }
    return formData;
  }
}
