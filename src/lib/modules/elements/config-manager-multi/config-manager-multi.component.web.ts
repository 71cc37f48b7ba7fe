/*
 * Lets a browser user name a project by typing its code or by picking a remembered one, as `mode`
 * says. Picking sets selectedConfigCode, which the common base class holds, and shows the code in
 * a toast.
 */
import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ConfigManagerMultiCommonComponent } from './config-manager-multi.component.common';
import { ProjectLookup } from './project-lookup.service';

@Component({
  selector: 'app-config-manager-multi-cmp',
  imports: [TranslatePipe],
  templateUrl: './config-manager-multi.component.web.html',
  styleUrl: './project-fields.css',
  providers: [ProjectLookup],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ConfigManagerMultiComponent extends ConfigManagerMultiCommonComponent {
  /** Whether the user types a new code or picks one that was used before. */
  mode: 'saveCode' | 'loadCode' = 'saveCode';

  /**
   * Pairs of code and name, taken once at construction.
   */
  readonly rememberedProjects = Object.entries(this.projects);

  selectItem(code: string): void {
    this.selectedConfigCode = code;
    this.toast(code);
  }
}
