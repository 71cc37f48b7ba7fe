import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import type { Routes } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { BaseModule } from '#lib/base/base.module.web';

/** Leaves every page of the library, then loads anew in the same document. */
@Component({
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RestartComponent {
  constructor() {
    void inject(Router).navigate(['main', 'loading-page'], { replaceUrl: true });
  }
}

export const ROUTES: Routes = [
  { path: 'app-init/:type', component: RestartComponent },
  { path: 'main', loadChildren: () => BaseModule },
  // Any other address, too: somebody may have mistyped one.
  { path: '', redirectTo: 'main/loading-page' },
];

/** The browser page that the library is mounted in. */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class HostComponent {
  constructor() {
    // Without `platform.device`, which asks the browser for the region too: that takes 10 ms.
    const [language] = navigator.language.split('-');
    inject(TranslateService).use(language);
  }
}
