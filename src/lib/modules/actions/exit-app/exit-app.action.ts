import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { isSaveRefused, reportLeaving } from '#lib/actions/framework/report-leaving';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import { platform } from '#platform';

/** Leaves the application. In a browser, which can't be left, its project starts again. */
@DefinitionExtends('Action')
export class ExitApp extends Action {
  override execute(actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const { unsavedPage } = this.getService('backButtonService');
    if (context.OriginElement === 'SubmittButton' && !isSaveRefused(actionsReport)) {
      unsavedPage.forms?.letGo(context);
    }
    return reportLeaving(
      this,
      unsavedPage.leave(() => of(this.exit())),
    );
  }

  override get className(): string {
    return 'ExitApp';
  }

  private exit(): void {
    if (Config.IS_WEB) {
      const { configCode, configTag } = StaticConfig;
      this.getService('configReloadService').launchReload(
        'WebLoadCurrentProject',
        configCode,
        configTag,
      );
    } else {
      platform.device.exit();
    }
  }
}
