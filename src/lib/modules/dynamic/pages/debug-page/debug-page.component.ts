import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { BackButtonService } from '#lib/dynamic/services/back-button.service';
import { Config } from '#lib/shared/config';
import { LogWriter } from '#variant/shared/log/log-writer';
import { platform } from '#platform';

/** Lists the lines of the device log, as they were when the page opened. */
@Component({
  selector: 'app-debug-page',
  imports: [DatePipe],
  templateUrl: './debug-page.component.html',
  styleUrl: './debug-page.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DebugPageComponent {
  readonly isWeb = Config.IS_WEB;
  readonly logs = LogWriter.getAll('synchronized', StaticConfig.configCode);
  readonly localLogs = LogWriter.getAll('local', null);

  constructor() {
    const backButtonService = inject(BackButtonService);
    platform.device.backPress.pipe(takeUntilDestroyed()).subscribe((press) => {
      press.preventDefault();
      // Only configured pages enter the history, and a step back leads to the one before the first.
      backButtonService.saveInNavigationHistory('debug-page', {});
      backButtonService.navigateBackObs({ behavior: 'default' }).subscribe();
    });
  }

  deleteLocalLogs(): void {
    LogWriter.clearAll('local', null);
  }
}
