import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { EMPTY, Subscription, catchError, merge, of, startWith, switchMap, filter } from 'rxjs';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { ManageGitService } from '#lib/config-management/online/manage-git.service';
import { ConfigLocalStorageService } from '#lib/config-management/settings/config-local-storage.service';
import { StaticConfig } from '#lib/config-management/state/static-config';

const MASTER = 'master';

/** Signs the designer in, and launches the branch of a project that he chooses. */
@Component({
  selector: 'app-connection-cmp',
  imports: [FormsModule],
  templateUrl: './connection.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ConnectionComponent implements OnDestroy {
  protected username = '';
  protected password = '';
  protected selectedProject = '';
  protected branches: string[] = [];
  protected selectedBranch = '';

  protected readonly connection = inject(ConnectionService);
  protected readonly localStorage = inject(ConfigLocalStorageService);
  private readonly git = inject(ManageGitService);
  private readonly reload = inject(ConfigReloadService);
  private readonly configs = inject(ConfigsManagerService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  private readonly loads = new Subscription();
  private branchRequest = Subscription.EMPTY;

  constructor() {
    const connected = this.connection.connectionObs.pipe(startWith(this.connection.isConnected));
    this.loads.add(
      merge(connected, StaticConfig.configLoading.pipe(filter((state) => state === 'fullLoaded')))
        .pipe(filter(() => this.connection.isConnected))
        .subscribe(() => this.selectProject(this.findLaunchedProject() ?? this.selectedProject)),
    );
  }

  ngOnDestroy(): void {
    this.loads.unsubscribe();
    this.branchRequest.unsubscribe();
  }

  protected get projects(): { code: string; name: string }[] {
    return this.connection.projectList.toSorted((one, other) =>
      one.name.localeCompare(other.name, undefined, { numeric: true }),
    );
  }

  protected selectProject(code: string): void {
    this.selectedProject = code;
    this.branches = [];
    this.branchRequest.unsubscribe();
    this.branchRequest = of(code)
      .pipe(
        filter(Boolean),
        switchMap(() => this.git.getAllBranches(code)),
        // The service has told the designer.
        catchError(() => EMPTY),
      )
      .subscribe(({ branches }) => {
        this.branches = branches;
        this.selectedBranch = this.chooseBranch(code, branches);
      });
  }

  protected openProject(): void {
    this.unsavedChanges.drop().subscribe(() => {
      this.localStorage.saveCurrentGitBranch(this.selectedProject, this.selectedBranch);
      this.reload.launchReload('WebSelectProject', this.selectedProject);
    });
  }

  protected loadCurrentProject(): void {
    this.unsavedChanges
      .drop()
      .subscribe(() => this.configs.reloadCurrentAppState('WebLoadCurrentProject'));
  }

  /** The project that is loaded, or about to be. */
  private findLaunchedProject(): string | undefined {
    return StaticConfig.configCode ?? ConfigLocalStorageService.getRedirectTo()?.projectCode;
  }

  /** The main branch keeps no edits, so another one is proposed until the designer has chosen. */
  private chooseBranch(code: string, branches: string[]): string {
    const kept = this.localStorage.getCurrentGitBranch(code);
    const isChosen = code === this.findLaunchedProject() || kept !== MASTER;
    return isChosen && branches.includes(kept)
      ? kept
      : (branches.find((branch) => branch !== MASTER) ?? MASTER);
  }
}
