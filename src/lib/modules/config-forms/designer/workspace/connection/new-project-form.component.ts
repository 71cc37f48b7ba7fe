/*
 * Collects the data of a new project, sends it to the server and launches the project. The code
 * versions are requested as soon as the form exists, and the first one is preselected. Submitting
 * first settles unsaved changes; after a success the project joins the shared list and is opened,
 * provided that the designer is still on the branch he submitted from.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { finalize } from 'rxjs';
import {
  RequiredFieldComponent,
  isMissing,
} from '#lib/config-forms/designer/fields/required-field.component';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { reasonOf } from '#lib/config-management/online/reason-of';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import type { CodeVersion } from '#lib/documents/server-messages';

/** Makes a project, and opens it. */
@Component({
  selector: 'app-new-project-form-cmp',
  imports: [FormsModule, RequiredFieldComponent],
  templateUrl: './new-project-form.component.html',
  styleUrl: './new-project-form.component.css',
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class NewProjectFormComponent {
  protected readonly project = { name: '', code: '', description: '', codeVersion: '' };
  /** Newest first; none until the server has answered. */
  protected versionCodes: CodeVersion[] = [];
  protected isCreating = false;
  private readonly online = inject(OnlineConfigService);
  private readonly connection = inject(ConnectionService);
  private readonly reload = inject(ConfigReloadService);
  private readonly notices = inject(NoticesService);
  private readonly unsavedChanges = inject(UnsavedChangesService);

  constructor() {
    this.listVersionCodes();
  }

  /**
   * The code version counts too, so the form stays incomplete while the list is unanswered or
   * empty, unless a version is already set.
   */
  protected get isComplete(): boolean {
    return !Object.values(this.project).some(isMissing);
  }

  protected submitProjectForm(): void {
    this.unsavedChanges.drop().subscribe(() => this.create());
  }

  private listVersionCodes(): void {
    this.online.getVersionCodes().subscribe({
      next: (versions) => {
        this.versionCodes = versions;
        // Fills in the first version only while none is set, so an existing choice survives. An
        // empty list leaves an empty string.
        this.project.codeVersion ||= versions[0]?.id ?? '';
      },
      error: (failure) => {
        console.error('the code versions could not be listed', failure);
        this.notices.show("Les versions de code n'ont pas pu être lues");
      },
    });
  }

  private create(): void {
    const { code, name, description, codeVersion } = this.project;
    // The attribute format of DynamoDB, where S marks a string: the code "new1" is sent as an S
    // entry holding "new1".
    const Item = {
      code: { S: code },
      name: { S: name },
      description: { S: description },
      codeVersion: { S: codeVersion },
    };
    const place = getEditedBranch();
    this.isCreating = true;
    this.online
      .createProject({ TableName: 'tavlo-app-project', Item })
      .pipe(finalize(() => (this.isCreating = false)))
      .subscribe({
        next: () => {
          this.notices.show('Le projet a été créé avec succès', 3000);
          // Assigns a new array instead of changing the one that others may hold.
          this.connection.projectList = [...this.connection.projectList, { code, name }];
          // If he has moved to another branch during the request, the project exists but isn't
          // opened over his work. Otherwise unsaved changes are settled once more, since he may
          // have typed while waiting.
          if (isStillEdited(place)) {
            this.unsavedChanges
              .drop()
              .subscribe(() => this.reload.launchReload('WebSelectProject', code));
          }
        },
        error: (failure) =>
          this.notices.show(`Erreur : veuillez réessayer ultérieurement${reasonOf(failure)}`, 3000),
      });
  }
}
