import type { TranslateService } from '@ngx-translate/core';
import { environment } from '../environments/environment';
import { Utils } from './utils';

/** What the root component of a shell does at start. */
export abstract class RouterOutletCommon {
  readonly env = environment;
  readonly utils = Utils;
  mode = '';

  /** Sets up the languages of the whole application. */
  init(translate: TranslateService): void {
    translate.setFallbackLang('en');
    translate.use(this.getDeviceLanguage());
    this.mode = this.utils.getCodeLoadingMode();
  }

  abstract getDeviceLanguage(): string;
}
