import { Injectable } from '@angular/core';
import { Clone } from '#lib/shared/utils/clone';
import type { DocumentRecord } from '#lib/storage/database/document-types';

/** Translates between the clock of the device and that of the project's back end. */
@Injectable({ providedIn: 'root' })
export class TimeStampService {
  /** How many seconds the device is ahead. Unknown until the back end has told its time. */
  private deltaTimeStamp = 0;

  /** Takes the time from the first answer that tells it, and keeps it for all later ones. */
  saveDeltaTimeStamp({ currentTimestamp }: { currentTimestamp?: unknown }): void {
    if (!this.deltaTimeStamp && typeof currentTimestamp === 'number') {
      this.deltaTimeStamp = this.getDeviceTimeStamp() - currentTimestamp;
    }
  }

  /** The time of the device in seconds since 1970. */
  getDeviceTimeStamp(): number {
    return Math.round(Date.now() / 1000);
  }

  /** A copy of the document with the time at which it changed by the clock of the back end. */
  retimeDocbeforeSendOnWeb(document: DocumentRecord): DocumentRecord {
    const copy = Clone.oneLevelClone(document);
    if (typeof copy['xxx_last_update'] === 'number') {
      copy['xxx_last_update'] -= this.deltaTimeStamp;
    }
    return copy;
  }
}
