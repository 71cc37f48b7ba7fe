import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';

/** Frames the player in a browser: the pages, and the block in which toasts appear. */
@Component({
  selector: 'ns-app',
  imports: [RouterOutlet],
  templateUrl: './app.component.html',
  styleUrl: './app.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AppComponent {
  constructor() {
    inject(ConfigParametersService).setSimulator();
  }
}
