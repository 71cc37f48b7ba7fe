import { Directive } from '@angular/core';
import type { OnInit } from '@angular/core';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { PageCommonComponent } from './page.component.common';

/** A page in a browser, where the designer may show it in the frame of a phone. */
@Directive()
export abstract class PageComponent extends PageCommonComponent implements OnInit {
  ngOnInit(): void {
    if (EnvironmentLoader.env.configDisplay) {
      document.getElementById('app-emulator')?.style.setProperty('overflow-y', 'scroll');
    }
  }
}
