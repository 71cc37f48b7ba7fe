import { BehaviorSubject, Subject } from 'rxjs';

/** Carries the failures of the start to the init screen. */
export class StaticLoadingError {
  /** Turns the trail on that shows on the device how far the start has come. */
  static readonly onDeviceDebug: boolean = false;

  /** Failures that the user must see, as texts or error objects; past ones are not repeated. */
  static readonly errorSubj = new Subject<unknown>();

  /** The trail; the init screen creates it while `onDeviceDebug` is on. */
  static onDeviceDebugSubj: BehaviorSubject<string>;

  static addLog(text: string): void {
    this.onDeviceDebugSubj.next(`${this.onDeviceDebugSubj.value} | ${text}`);
  }
}
