import { Injectable } from '@angular/core';
import type { DocumentRecord } from '#lib/documents/document-types';
import { Clone } from '#lib/shared/utils/clone';

const MILLISECONDS_FROM = 1e12;

/** Translates between the clock of the device and that of the project's back end. */
@Injectable({ providedIn: 'root' })
export class TimeStampService {
  /** How many seconds the device is ahead. Unknown until the back end has told its time. */
  private deltaTimeStamp = 0;

  /** Takes the time from the first answer that tells it, and keeps it for all later ones. */
  saveDeltaTimeStamp({ currentTimestamp }: { currentTimestamp?: unknown }): void {
    const time = Number(currentTimestamp);
    if (!this.deltaTimeStamp && time) {
      this.deltaTimeStamp = this.getDeviceTimeStamp() - time;
    }
  }

  /** The time of the device in seconds since 1970. */
  getDeviceTimeStamp(): number {
    return Math.round(Date.now() / 1000);
  }

  /** Dates the documents of an answer by the clock of the device. One without a time stays so. */
  retimeAndManageLastUpdateFormats({ documents }: { documents: DocumentRecord[] }): void {
    for (const document of documents) {
      const time = ['xxx_last_update', '_last_update', 'last_update']
        .map((name) => Number(document[name]))
        .find(Boolean);
      if (time) {
        document.xxx_last_update = this.toDeviceTime(time);
      }
    }
  }

  /** A copy of the document with the time at which it changed by the clock of the back end. */
  retimeDocbeforeSendOnWeb(document: DocumentRecord): DocumentRecord {
    const copy = Clone.oneLevelClone(document);
    if (typeof copy.xxx_last_update === 'number') {
      copy.xxx_last_update = this.toBackEndTime(copy.xxx_last_update);
    }
    return copy;
  }

  toDeviceTime(time: number): number {
    return time + this.getDelta(time);
  }

  toBackEndTime(time: number): number {
    return time - this.getDelta(time);
  }

  /** In whole milliseconds by the clock of the back end, whatever unit the time has. */
  toBackEndMilliseconds(time: number): number {
    const backEndTime = this.toBackEndTime(time);
    return Math.round(backEndTime > MILLISECONDS_FROM ? backEndTime : backEndTime * 1000);
  }

  /** In seconds by the clock of the device. */
  fromBackEndMilliseconds(milliseconds: number): number {
    return this.toDeviceTime(milliseconds / 1000);
  }

  /** Some back ends count milliseconds. */
  private getDelta(time: number): number {
    return time > MILLISECONDS_FROM ? this.deltaTimeStamp * 1000 : this.deltaTimeStamp;
  }
}
