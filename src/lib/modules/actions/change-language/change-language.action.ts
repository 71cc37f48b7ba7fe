import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Shows the application in another language, until the configuration is loaded again. */
@DefinitionExtends('Action')
export class ChangeLanguage extends Action {
  /** A language of the project's translations, such as "fr". */
  @InheritableProperty(null)
  language!: string;

  override execute(): Observable<ActionReport> {
    const { language } = this;
    this.getService('translateService').use(language);
    this.getService('transferService').sendDynamicEvent({
      type: 'ChangeLanguage',
      data: { language },
    });
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'ChangeLanguage';
  }
}
