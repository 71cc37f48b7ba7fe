/*
 * Asks the server for the project that the user names and, once it answers, reloads the
 * application with it. onValidate passes the text to ProjectLookup, then hands the reload to
 * UnsavedPageService as a callback, so that unsaved input can be settled first. A failed lookup
 * ends in the console and a toast.
 */
import { ChangeDetectionStrategy, Component, inject, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { of } from 'rxjs';
import { showToast } from '#lib/actions/display-toast/show-toast';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ProjectLookup } from '#lib/elements/config-manager-multi/project-lookup.service';
import type { ConfigManagerSingleDefinition } from './config-manager-single.definition';

const FAILURE = 'Code not valid or internet connection issue';

/** Makes the project that the user names the one that the application opens from then on. */
@Component({
  selector: 'app-config-manager-single-cmp',
  imports: [TranslatePipe],
  templateUrl: './config-manager-single.component.html',
  styleUrl: '../config-manager-multi/project-fields.css',
  providers: [ProjectLookup],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ConfigManagerSingleComponent extends BlockAbstract<ConfigManagerSingleDefinition> {
  /**
   * Provided by this component, so the busy flag is its own and a pending request ends when the
   * element is destroyed.
   */
  protected readonly lookup = inject(ProjectLookup);
  private readonly reload = inject(ConfigReloadService);
  private readonly unsavedPage = inject(UnsavedPageService);

  onValidate(projectCode: string): void {
    // No tag is given, so find takes the default one. While a request is pending it returns EMPTY,
    // and neither callback below runs.
    this.lookup.find(projectCode).subscribe({
      // Code and tag come from the answer, not from what was typed.
      next: ({ projectCode: code, tag }) =>
        this.unsavedPage
          .leave(() => of(this.reload.launchReload('ConfigManagerSingleLoadCode', code, tag)))
          .subscribe(),
      error: (failure: unknown) => {
        console.error(FAILURE, failure);
        showToast(FAILURE);
      },
    });
  }
}
