import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { Config } from '#lib/shared/config';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import { platform } from '#platform';

/** Leaves the application. In a browser, which can't be left, its project starts again. */
@DefinitionExtends('Action')
export class ExitApp extends Action {
  override execute(): Observable<ActionReport> {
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
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'ExitApp';
  }
}
