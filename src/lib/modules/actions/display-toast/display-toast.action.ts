import { map, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { readStoreOnce } from '#lib/actions/framework/read-store-once';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { Config } from '#lib/shared/config';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';
import { showToast } from './show-toast';

/** Shows a short message. */
@DefinitionExtends('Action')
export class DisplayToast extends Action {
  /** A translation key or a plain text. */
  @InheritableProperty(null)
  text!: string | null;

  /** An expression that gives the message instead. Its `pageData` is this piece. */
  @InheritableProperty(null)
  evalText!: string | null;

  /** The messages of the latest run. */
  computedText?: Observable<unknown>;

  constructor(decodedObject: DecodedObject = {}) {
    super(decodedObject);
    if (Config.IS_MOBILE_NATIVE && !decodedObject.text && !decodedObject.evalText) {
      console.warn('You have to define text or evalText option');
    }
  }

  /** Shows each message and emits a report for it. */
  override execute(): Observable<ActionReport> {
    const { evalText } = this;
    const texts = evalText
      ? readStoreOnce({ pageData: this }, (scope) =>
          this.getService('evalService').getValue(evalText, scope),
        )
      : of(this.text);
    this.computedText = texts;
    const translateService = this.getService('translateService');
    return texts.pipe(
      switchMap((text) => translateService.get(String(text ?? ''))),
      map((translation: string) => {
        if (translation) {
          showToast(translation);
        }
        return this.getSuccessReport();
      }),
    );
  }

  override get className(): string {
    return 'DisplayToast';
  }
}
