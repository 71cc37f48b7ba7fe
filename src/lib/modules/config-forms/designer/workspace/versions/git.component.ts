/*
 * Keeps two lists up to date, the branches and the commits of the loaded project, and offers
 * actions on them. Both are requested again after a manual refresh or a project load, the commits
 * also after a finished push. Changing the branch, creating one or loading a commit first drops
 * the unsaved changes and goes on only when that has emitted. Changing the branch and loading a
 * commit then reload the configuration.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { EMPTY, Subject, catchError, filter, finalize, merge, switchMap } from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import { addressOfCommit } from '#lib/config-forms/designer/workspace/cloud-console';
import { ClipboardCopy } from '#lib/config-forms/designer/clipboard/clipboard-copy';
import { ChosenEntryDirective } from '#lib/config-forms/designer/fields/chosen-entry.directive';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { GitConsistencyService } from '#lib/config-management/online/git-consistency.service';
import { ManageGitService } from '#lib/config-management/online/manage-git.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { CommitEntry } from '#lib/documents/server-messages';
import { projectLoads } from './project-loads';

/** Manages the branches of the loaded project, and shows what was pushed to the current one. */
@Component({
  selector: 'app-git-cmp',
  imports: [CdkMenu, CdkMenuItem, CdkMenuTrigger, ChosenEntryDirective, FormsModule],
  templateUrl: './git.component.html',
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GitComponent {
  protected allBranches: string[] = [];
  protected allCommits: CommitEntry[] = [];
  protected isLoading = false;
  protected newBranch = '';
  protected readonly online = StaticOnlineConfig;

  private readonly git = inject(ManageGitService);
  private readonly reload = inject(ConfigReloadService);
  private readonly notices = inject(NoticesService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  private readonly refreshes = new Subject<void>();

  constructor() {
    // Other signals of a save are ignored, so the commits are requested only once it is done.
    const pushes = GitConsistencyService.saveConfig.pipe(filter((signal) => signal === 'done'));
    merge(this.refreshes, projectLoads)
      .pipe(
        switchMap(() => this.git.getAllBranches(this.code).pipe(keepList())),
        takeUntilDestroyed(),
      )
      .subscribe(({ branches }) => (this.allBranches = branches));
    merge(this.refreshes, projectLoads, pushes)
      .pipe(
        switchMap(() => this.getCommits()),
        takeUntilDestroyed(),
      )
      .subscribe((commits) => (this.allCommits = commits));
  }

  protected refreshAll(): void {
    this.refreshes.next();
  }

  protected changeBranch(branch: string): void {
    this.unsavedChanges.drop().subscribe(() => {
      // The branch is stored and made current before the reload starts, so that the reload finds
      // the new one.
      this.localStorage.saveCurrentGitBranch(this.code, branch);
      StaticOnlineConfig.currentGitBranch = branch;
      this.reload.launchReload('WebSaveConfig');
    });
  }

  protected createBranch(): void {
    const name = this.newBranch.trim();
    // Compares with the list as it was last received, so a branch created elsewhere since then is
    // not noticed here.
    if (!name || this.allBranches.includes(name)) {
      this.notices.show('Branche déjà existante');
      return;
    }
    // Remembered before the request, because another project or branch may be opened before the
    // server answers.
    const place = getEditedBranch();
    // The project is loaded again afterwards.
    this.unsavedChanges
      .drop()
      .pipe(
        switchMap(() => this.git.createBranch(this.code, name)),
        // The service has told the designer.
        catchError(() => EMPTY),
      )
      .subscribe(() => {
        this.newBranch = '';
        // If the designer has moved on, the lists on screen belong to another place, and this
        // answer gives no reason to request them again.
        if (isStillEdited(place)) {
          // The designer would rather go on with what he has typed meanwhile.
          this.refreshAll();
        }
      });
  }

  protected loadConfigFromCommit({ commitId }: CommitEntry): void {
    // Read before the changes are dropped, so the commit is loaded for the project and tag it was
    // chosen in.
    const { configCode, configTag } = StaticConfig;
    this.unsavedChanges
      .drop()
      .subscribe(() => this.reload.launchReload('WebLoadCommit', configCode, configTag, commitId));
  }

  protected copyCommitIdInClipboard({ commitId }: CommitEntry): void {
    ClipboardCopy.copy(commitId);
  }

  protected openAWSCodeCommit({ commitId }: CommitEntry): void {
    // With noopener the new tab gets no reference back to this window.
    open(addressOfCommit(this.code, commitId), '_blank', 'noopener');
  }

  protected createBranchFromCommit({ commitId }: CommitEntry): void {
    alert(`create branch from commit not ready - ${commitId}`);
  }

  private getCommits(): Observable<CommitEntry[]> {
    this.isLoading = true;
    return this.git.getCommits(this.code).pipe(
      keepList(),
      finalize(() => (this.isLoading = false)),
    );
  }

  private get code(): string {
    return StaticConfig.configCode ?? '';
  }
}

/** The service has told the designer of a failure. What was listed before stays. */
function keepList<Value>(): MonoTypeOperatorFunction<Value> {
  // EMPTY completes without a value, so the subscriber is not called and its list is not replaced.
  return catchError(() => EMPTY);
}
