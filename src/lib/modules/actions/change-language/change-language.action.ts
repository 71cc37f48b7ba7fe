import type { TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/actions/framework/action';
import type { ActionReport } from '#lib/actions/framework/action-report';
import type { TransferService } from '#lib/dynamic/services/transfer.service';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Shows the application in another language, until the configuration is loaded again. */
@DefinitionExtends('Action')
export class ChangeLanguage extends Action {
  /** A language of the project's translations, such as "fr". */
  @InheritableProperty(null)
  language!: string;

  override execute(): Observable<ActionReport> {
    const { language } = this;
    this.getService<TranslateService>('translateService').use(language);
    this.getService<TransferService>('transferService').sendDynamicEvent({
      type: 'ChangeLanguage',
      data: { language },
    });
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'ChangeLanguage';
  }
}
