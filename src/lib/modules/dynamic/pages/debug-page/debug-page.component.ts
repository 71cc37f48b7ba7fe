import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { onBackPress } from '#lib/dynamic/navigation/on-back-press';
import { Config } from '#lib/shared/config';
import { LogWriter } from '#variant/shared/log/log-writer';

/** Like "05/03/21, 14:07:09" in every language. */
const DATE_FORMAT = new Intl.DateTimeFormat('en-GB', {
  day: '2-digit',
  month: '2-digit',
  year: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
});

/** Lists the lines of the device log, as they were when the page opened. */
@Component({
  selector: 'app-debug-page',
  templateUrl: './debug-page.component.html',
  styleUrl: './debug-page.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DebugPageComponent {
  readonly isWeb = Config.IS_WEB;
  readonly dateFormat = DATE_FORMAT;
  readonly logs = LogWriter.getAll('synchronized', StaticConfig.configCode);
  readonly localLogs = LogWriter.getAll('local', null);
  /** What was deleted stays in view until the page opens again. */
  isDeleted = false;

  constructor() {
    const backButtonService = inject(BackButtonService);
    onBackPress(() => {
      // Only configured pages enter the history, and a step back leads to the one before the first.
      backButtonService.saveInNavigationHistory('debug-page', {});
      backButtonService.navigateBackObs({ behavior: 'default' }).subscribe();
    });
  }

  deleteLocalLogs(): void {
    LogWriter.clearAll('local', null);
    this.isDeleted = true;
  }
}
