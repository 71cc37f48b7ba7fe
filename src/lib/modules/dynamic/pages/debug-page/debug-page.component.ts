import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { Config } from '#lib/shared/config';
import { LogWriter } from '#variant/shared/log/log-writer';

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

  deleteLocalLogs(): void {
    LogWriter.clearAll('local', null);
  }
}
