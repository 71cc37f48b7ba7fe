import type { TranslateService } from '@ngx-translate/core';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import type { SyncError } from './sync-error';

/**
 * Tells the user of which tables something was not exchanged. The project only hears that the synchronisation has ended,
 * and goes on. Its texts may say what a table is called.
 */
export function tellIncompleteTables(
  failures: readonly SyncError[],
  translateService: TranslateService,
): void {
  for (const isLasting of [false, true]) {
    const names = failures
      .filter((failure) => failure.isLasting === isLasting)
      .map(({ tableName }) => translateService.instant(tableName) as string);
    if (names.length > 0) {
      const tables = [...new Set(names)].join(', ');
      const text = translateService.instant(isLasting ? 'sync_partly' : 'sync_again', { tables });
      platform.device.showToast(text as string, TIMERS.syncToast);
    }
  }
}
