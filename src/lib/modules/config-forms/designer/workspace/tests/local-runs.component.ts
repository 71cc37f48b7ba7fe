/*
 * Shows a static help page for playing the scenarios by hand, filled in with the project's code
 * and the tag it is given. It holds no state and starts nothing itself.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

/** Tells developers how to play the scenarios without the test runner. */
@Component({
  selector: 'app-local-runs',
  templateUrl: './local-runs.component.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--s6);
    }
    h3 {
      margin: 0 0 var(--s2);
      font-size: var(--text);
      font-weight: 600;
    }
    ul {
      padding-left: var(--s4);
      color: var(--ink-2);
      line-height: 20px;
      list-style: disc;
    }
    li {
      margin-bottom: var(--s1);
    }
    code {
      color: var(--ink);
      font: 12px var(--mono);
      overflow-wrap: anywhere;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LocalRunsComponent {
  /** The one that the tested application loads. */
  @Input({ required: true }) tag!: string;

  /**
   * Read anew at each access, so it follows the configuration that is open. Without a code it
   * gives an empty text rather than 'undefined'.
   */
  protected get code(): string {
    return StaticConfig.configCode ?? '';
  }
}
