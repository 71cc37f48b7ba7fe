/*
 * Hosts the router outlet and sets up the translations as soon as it is constructed, with the
 * device's language.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { platform } from '#platform';
import { RouterOutletCommon } from './router-outlet.common';

/** The root of the shell: the outlet in which every screen stands. */
@Component({
  selector: 'app-router-outlet',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RouterOutletComponent extends RouterOutletCommon {
  constructor() {
    super();
    this.init(inject(TranslateService));
  }

  override getDeviceLanguage(): string {
    // Keeps the part before the first hyphen: "fr-CH" gives "fr", and "en" stays "en".
    return platform.device.language().split('-')[0];
  }
}
