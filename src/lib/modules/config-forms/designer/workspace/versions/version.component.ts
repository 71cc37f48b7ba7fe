/*
 * Saves the edited configuration under a name, and lists, applies and deletes such versions and
 * the git tags that share their names. Each project load starts both listings, whose results live
 * in StaticOnlineConfig. Applying, saving and removing wait until UnsavedChangesService.drop()
 * emits. They note the edited branch before that, because another one may be open by the time the
 * server answers.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { catchError, concatMap, filter, finalize, map, of, switchMap, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ChosenEntryDirective } from '#lib/config-forms/designer/fields/chosen-entry.directive';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ManageGitService } from '#lib/config-management/online/manage-git.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { SavedVersionReloadService } from '#lib/config-management/online/saved-version-reload.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import type { SavedConfigVersion } from '#lib/documents/server-messages';
import { projectLoads } from './project-loads';

const SHORTEST_NAME = 3;
const NO_GIT_TAG = 'Error : Cannot create this Tag Git';

/** Saves the configuration as a version to go back to, and goes back to earlier ones. */
@Component({
  selector: 'app-version-cmp',
  imports: [ChosenEntryDirective, FormsModule],
  templateUrl: './version.component.html',
  host: { class: 'side-by-side flip' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class VersionComponent {
  /** A tag delivers another version. */
  @Output() readonly tagChange = new EventEmitter<void>();

  /**
   * The class itself, not a copy: the static lists are read and replaced through it.
   */
  protected readonly state = StaticOnlineConfig;
  protected isLoading = false;
  protected appliedVersion = '';
  protected newName = '';
  protected newDescription = '';

  private readonly online = inject(OnlineConfigService);
  private readonly git = inject(ManageGitService);
  private readonly notices = inject(NoticesService);
  private readonly savedVersion = inject(SavedVersionReloadService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly pending = inject(PendingCommits);
  private readonly unsavedChanges = inject(UnsavedChangesService);

  constructor() {
    // takeUntilDestroyed() without an argument needs an injection context, so the subscription has
    // to be made in the constructor.
    projectLoads.pipe(takeUntilDestroyed()).subscribe(() => {
      this.listUserConfigVersion();
      this.listAutoConfigVersion();
    });
  }

  protected listUserConfigVersion(): void {
    this.isLoading = true;
    // No next handler is needed, since the listing already ends up in
    // StaticOnlineConfig.userConfigVersions by way of the service. finalize ends the loading state
    // after a failure as well.
    this.online
      .listUserConfigVersions()
      .pipe(finalize(() => (this.isLoading = false)))
      .subscribe({ error: (failure) => console.error('no saved versions', failure) });
  }

  protected listAutoConfigVersion(): void {
    this.online.getConfigVersions().subscribe({
      next: (versions) => (StaticOnlineConfig.autoConfigVersions = versions),
      error: (failure) => console.error('no automatic versions', failure),
    });
  }

  /** Goes back to a version. Edits that nobody has pushed yet lie on top of it. */
  protected applyVersion(id: string, name: string): void {
    // Read before anything is awaited. Its second element is the branch name, which stands in when
    // the answer names no branch, and the whole pair tells countCommits where to count.
    const place = getEditedBranch();
    this.unsavedChanges
      .drop()
      .pipe(
        switchMap(() => this.online.configVersionChange(id)),
        concatMap(async (answer) => ({
          changedBranch: answer?.branch ?? place[1],
          count: await this.pending.countCommits(...place),
        })),
      )
      .subscribe({
        next: ({ changedBranch, count }) => {
          // An empty id is remembered like any other but brings no notice.
          this.appliedVersion = id;
          if (id) {
            // With a count of 2 the notice ends in ", sous vos 2 commit(s) en attente"; with 0
            // nothing is added.
            const rest = count > 0 ? `, sous vos ${count} commit(s) en attente` : '';
            this.notices.show(`La branche ${changedBranch} est revenue à « ${name} »${rest}`);
          }
        },
        error: (failure) => {
          console.error('the version could not be applied', failure);
          this.notices.show('Error : Cannot apply this version');
        },
      });
  }

  protected onChangeTag(tagId: string, version: SavedConfigVersion): void {
    // Set before the server has agreed. The listing in finalize runs after success and failure
    // alike, so a refused tag gives way to what the server holds.
    version.tag = tagId;
    this.online
      .setTagtoConfig(tagId, version)
      .pipe(finalize(() => this.listUserConfigVersion()))
      .subscribe({
        // VersionsTabComponent answers this by refreshing the list of tags, whose content depends
        // on the change.
        next: () => this.tagChange.emit(),
        error: (failure) => {
          console.error('the tag could not be changed', failure);
          this.notices.show('Error : cannot save tag');
        },
      });
  }

  protected addConfig(name: string, description: string): void {
    // The length is taken as typed, spaces included: "v1" has 2 characters and is refused, "v1 "
    // has 3 and passes.
    if (name.length < SHORTEST_NAME) {
      this.notices.show(`Config name should have at least ${SHORTEST_NAME} chars`);
      return;
    }
    const place = getEditedBranch();
    this.unsavedChanges
      .drop()
      .pipe(
        tap(() => {
          // Inside the tap, so that nothing is marked as loading and the local copy stays when
          // drop() does not emit.
          this.isLoading = true;
          this.forgetDownload();
        }),
        switchMap(() => {
          // Called before the git request goes out, so that the version holds the configuration
          // and branch of this moment. Were it called after the answer, a project opened meanwhile
          // would be saved in its place.
          const version = this.online.saveConfigVersion(name, description);
          // The git tag comes first, but addGitTag turns its failure into false, so the version is
          // saved either way and the result only alters the notice.
          return this.addGitTag(name).pipe(
            switchMap((hasGitTag) => version.pipe(map(({ config }) => ({ config, hasGitTag })))),
          );
        }),
        finalize(() => (this.isLoading = false)),
      )
      .subscribe({
        next: ({ config, hasGitTag }) => {
          // The notice of addGitTag is followed by this one, so a missing git tag is told again
          // here, as in "Config successfully saved. Error : Cannot create this Tag Git".
          const rest = hasGitTag ? '' : `. ${NO_GIT_TAG}`;
          this.notices.show(`Config successfully saved${rest}`);
          // The list in memory belongs to the branch open now. The new version is put in front of
          // it only if that is still the branch it was saved from.
          if (isStillEdited(place)) {
            this.state.userConfigVersions = [config, ...(this.state.userConfigVersions ?? [])];
          }
          this.savedVersion.reloadIn(place);
        },
        error: () => this.notices.show('Error : Cannot save config'),
      });
  }

  protected removeConfig(version: SavedConfigVersion): void {
    // Noted before the question is asked, since the designer may take a while to answer it.
    const place = getEditedBranch();
    this.askToDelete(version, 'Êtes-vous sûr de supprimer cette config ?')
      .pipe(
        switchMap(() => this.unsavedChanges.drop()),
        switchMap(() => this.online.deleteConfigVersion(version)),
      )
      .subscribe({
        next: () => {
          // Compared by identity, so the version handed in must be an entry of this very list. A
          // list that is still undefined stays so.
          this.state.userConfigVersions = this.state.userConfigVersions?.filter(
            (each) => each !== version,
          );
          this.notices.show('Config successfully removed');
          this.savedVersion.reloadIn(place);
        },
        error: () => this.notices.show('Error : Cannot remove config'),
      });
  }

  /** Deletes the git tag of the same name. The version stays. */
  protected deleteTag(version: SavedConfigVersion): void {
    // The tag is found by the name of the version. Any status but 200 counts as a failure, and so
    // does a request that errors. A "no" to the question emits nothing and thus shows no notice.
    this.askToDelete(version, 'Êtes-vous sûr de supprimer ce tag ?')
      .pipe(
        switchMap(() => this.git.deleteConfigVersionGit(version.name)),
        map(({ status }) => status === 200),
        catchError(() => of(false)),
      )
      .subscribe((isDeleted) =>
        this.notices.show(
          isDeleted ? 'Tag git successfully removed' : 'Error : Cannot remove this Tag Git',
        ),
      );
  }

  /** Emits whether the newest commit of the branch has the name now. */
  private addGitTag(name: string): Observable<boolean> {
    // Cannot fail: an error becomes false. addConfig relies on this, as an error here would stop
    // the version from being saved.
    return this.git.saveConfigVersionGit(name).pipe(
      map(() => true),
      catchError(() => of(false)),
      tap((isDone) => this.notices.show(isDone ? 'Git tag created' : NO_GIT_TAG)),
    );
  }

  private askToDelete({ name }: SavedConfigVersion, message: string): Observable<boolean> {
    // A refusal completes without a value, so the steps that callers chain with switchMap do not
    // run.
    return this.notices
      .ask({
        title: `Supprimer ${name}`,
        message,
        confirmButtonText: 'Supprimer',
        isDeletion: true,
      })
      .pipe(filter(Boolean));
  }

  private forgetDownload(): void {
    // The stored copy is addressed by project code and tag, both read at the time of the call.
    const { configCode, configTag } = StaticConfig;
    this.localStorage.deleteConfig(configCode ?? '', configTag ?? '');
  }
}
