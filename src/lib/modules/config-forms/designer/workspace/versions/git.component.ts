import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { EMPTY, Subject, catchError, filter, forkJoin, merge, switchMap } from 'rxjs';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { GitConsistencyService } from '#lib/config-management/online/git-consistency.service';
import { ManageGitService } from '#lib/config-management/online/manage-git.service';
import type { CommitEntry } from '#lib/config-management/online/manage-git.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { ConfigLocalStorageService } from '#lib/config-management/settings/config-local-storage.service';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';

/** Manages the branches of the loaded project, and shows what was pushed to the current one. */
@Component({
  selector: 'app-git-cmp',
  imports: [FormsModule],
  templateUrl: './git.component.html',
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
    merge(
      this.refreshes,
      StaticConfig.configLoading.pipe(filter((state) => state === 'fullLoaded')),
      GitConsistencyService.saveConfig.pipe(filter((signal) => signal === 'done')),
    )
      .pipe(
        switchMap(() => this.fetchLists()),
        takeUntilDestroyed(),
      )
      .subscribe(({ branches, commits }) => {
        this.allBranches = branches.branches;
        this.allCommits = commits;
        this.isLoading = false;
      });
  }

  protected refreshAll(): void {
    this.refreshes.next();
  }

  protected changeBranch(branch: string): void {
    this.unsavedChanges.drop().subscribe(() => {
      this.localStorage.saveCurrentGitBranch(this.code, branch);
      StaticOnlineConfig.currentGitBranch = branch;
      this.reload.launchReload('WebSaveConfig');
    });
  }

  protected createBranch(): void {
    const name = this.newBranch.trim();
    if (!name || this.allBranches.includes(name)) {
      this.notices.show('Branche déjà existante');
      return;
    }
    this.git
      .createBranch(this.code, name)
      // The service has told the designer.
      .pipe(catchError(() => EMPTY))
      .subscribe(() => (this.newBranch = ''));
  }

  protected loadConfigFromCommit({ commitId }: CommitEntry): void {
    const { configCode, configTag } = StaticConfig;
    this.unsavedChanges
      .drop()
      .subscribe(() => this.reload.launchReload('WebLoadCommit', configCode, configTag, commitId));
  }

  private fetchLists() {
    this.isLoading = true;
    return forkJoin({
      branches: this.git.getAllBranches(this.code),
      commits: this.git.getCommits(this.code),
    }).pipe(
      // The service has told the designer. What was listed before stays.
      catchError(() => {
        this.isLoading = false;
        return EMPTY;
      }),
    );
  }

  private get code(): string {
    return StaticConfig.configCode ?? '';
  }
}
