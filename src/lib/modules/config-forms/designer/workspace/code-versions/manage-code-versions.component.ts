/*
 * Shows the code versions that the server lists, and removes one of them or all the test versions.
 * Both deletions go through one helper that reads the list again on success and reports a failure,
 * so the screen shows what the server holds rather than a local guess. Failures go to the console
 * and to a notice.
 */
import { ChangeDetectionStrategy, Component, ViewEncapsulation, inject } from '@angular/core';
import { filter, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { DialogConfirmComponent } from '#lib/config-forms/designer/dialogs/dialog-confirm.component';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { reasonOf } from '#lib/config-management/online/reason-of';
import type { CodeVersion } from '#lib/documents/server-messages';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { PageLinkDirective } from '../page-link.directive';

/** Lists the builds of the player that projects may run, and deletes them. It has a page of its own. */
@Component({
  selector: 'app-manage-code-versions-cmp',
  imports: [PageLinkDirective, RemoveButtonComponent],
  templateUrl: './manage-code-versions.component.html',
  styleUrls: ['../../designer.css', '../cards.css'],
  encapsulation: ViewEncapsulation.None,
  host: { class: 'designer page' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ManageCodeVersionsComponent {
  protected versions: CodeVersion[] = [];
  protected isLoading = false;
  private readonly online = inject(OnlineConfigService);
  private readonly notices = inject(NoticesService);

  constructor() {
    // A static slot, filled before the designer can ask for a deletion and so before a
    // confirmation has to open.
    NsDependencies.dialogConfirmComponent = DialogConfirmComponent;
    this.getCodeVersion();
  }

  /**
   * After a failed read the previous list stays on screen. The loading flag is reset on both
   * outcomes, or the screen would seem to load for good.
   */
  protected getCodeVersion(): void {
    this.isLoading = true;
    this.online.getVersionCodes().subscribe({
      next: (versions) => {
        this.versions = versions;
        this.isLoading = false;
      },
      error: (failure) => {
        this.isLoading = false;
        this.report("Les versions de code n'ont pas pu être lues", failure);
      },
    });
  }

  protected deleteCodeVersion({ id, name }: CodeVersion): void {
    const version = `${name} (${id})`;
    const question = {
      title: `Suppression version de code ${version}`,
      message: `Êtes-vous sûr de vouloir supprimer la version de code ${version}`,
      confirmButtonText: 'Supprimer',
      isDeletion: true,
    };
    // A refusal is filtered out, so the stream completes without a value: nothing is deleted and
    // the list isn't read again.
    this.listAfter(
      this.notices.ask(question).pipe(
        filter(Boolean),
        switchMap(() => this.online.deleteVersionCodes(id)),
      ),
    );
  }

  /**
   * Unlike the deletion of a single version, this one asks no question here.
   */
  protected deleteAllTestVersions(): void {
    this.listAfter(this.online.deleteAllTestVersions());
  }

  private listAfter(deletion: Observable<unknown>): void {
    deletion.subscribe({
      next: () => this.getCodeVersion(),
      error: (failure) => this.report("La suppression n'a pas eu lieu", failure),
    });
  }

  /**
   * The reason is appended with no separator, so any spacing or punctuation has to come from
   * reasonOf itself.
   */
  private report(text: string, failure: Parameters<typeof reasonOf>[0]): void {
    console.error(text, failure);
    this.notices.show(text + reasonOf(failure));
  }
}
