import { Injectable } from '@angular/core';
import { LogWriter } from '#variant/shared/log/log-writer';

/** Only phones bring their log to the configuration server. */
@Injectable({ providedIn: 'root' })
export class DeviceLogUploadService {
  /** A browser forgets its log. */
  upload(): void {
    LogWriter.clearAll('synchronized', null);
  }
}
