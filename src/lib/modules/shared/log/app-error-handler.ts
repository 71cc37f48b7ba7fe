import type { ErrorHandler } from '@angular/core';
import { LogWriter } from '#variant/shared/log/log-writer';

/** Writes each uncaught error to the device log, then leaves it to the browser. */
export class AppErrorHandler implements ErrorHandler {
  handleError(error: unknown): void {
    const message =
      typeof error === 'string' ? error : (error as { message?: unknown } | null)?.message;
    LogWriter.writeLog('Uncaught', message);
    // Thrown at once, an error of a template would start the next check, which fails again, for ever.
    setTimeout(() => {
      throw error;
    });
  }
}
