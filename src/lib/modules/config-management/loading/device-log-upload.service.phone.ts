import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { EMPTY, from, switchMap, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { LogWriter } from '#variant/shared/log/log-writer';

/** Brings the device log to the configuration server. */
@Injectable({ providedIn: 'root' })
export class DeviceLogUploadService {
  private readonly http = inject(HttpClient);

  /** Sends the oldest entries; those that the server did not get stay. */
  upload(): void {
    from(LogWriter.whenRead())
      .pipe(switchMap(() => this.sendOldest()))
      .subscribe({ error: () => undefined });
  }

  private sendOldest(): Observable<unknown> {
    const logs = LogWriter.getAll('synchronized', null);
    if (logs.length === 0) {
      return EMPTY;
    }
    const url = `${EnvironmentLoader.getConfigUrl()}/log/save-from-device`;
    return this.http.post(url, { logs }, { responseType: 'text' }).pipe(
      tap({
        next: () => LogWriter.clearEntries('synchronized', logs),
        error: (failure) => {
          // The error output would write this to the very log that could not be sent.
          console.log(`log post error on ${url}`, failure);
          console.log('postContent', `${logs.length} entries`);
        },
      }),
    );
  }
}
