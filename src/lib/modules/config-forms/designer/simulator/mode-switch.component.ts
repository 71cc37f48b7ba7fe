/*
 * Draws a switch from the mode that ConfigParametersService holds. The component keeps no state of
 * its own: a change hands the opposite of isConfig() to stateChange, and both labels and the
 * checkbox follow isConfig().
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';

/** Chooses whether the application beside the workspace is edited or played. */
@Component({
  selector: 'app-mode-switch',
  template: `
    <label class="switch">
      <span [class.on]="!parameters.isConfig()">Simulator</span>
      <input
        type="checkbox"
        role="switch"
        aria-label="Config"
        [checked]="parameters.isConfig()"
        (change)="parameters.stateChange(!parameters.isConfig())"
      />
      <span [class.on]="parameters.isConfig()">Config</span>
    </label>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ModeSwitchComponent {
  protected readonly parameters = inject(ConfigParametersService);
}
