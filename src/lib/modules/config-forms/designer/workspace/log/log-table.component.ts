/*
 * Renders a card with one link, which opens in a new tab the address that addressOfLog builds from
 * the code of the current project.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { addressOfLog } from '#lib/config-forms/designer/workspace/cloud-console';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

/** Leads to what the devices of the project have written. */
@Component({
  selector: 'app-log-table-cmp',
  template: `
    <div class="head"><h2 class="title">Log</h2></div>
    <p class="quiet">Ce que les appareils de ce projet ont noté se lit dans la console du cloud.</p>
    <p class="line">
      <a class="btn" target="_blank" rel="noopener" [href]="address">Logs sur AWS</a>
    </p>
  `,
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LogTableComponent {
  protected get address(): string {
    // Worked out whenever the template is checked, so the link follows a change of project without
    // a subscription.
    return addressOfLog(StaticConfig.config.code ?? '');
  }
}
