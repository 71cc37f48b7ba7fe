/*
 * Drives the connection screen: it follows the sign-in state, loads the branches of the selected
 * project and launches a branch or a tag. Being connected, or a configuration becoming fully
 * loaded, selects the launched project again, which fetches its branches and proposes one.
 * Opening, closing or reloading a project first passes through the unsaved changes service, and
 * goes on only when that emits. A launch interrupted by a sign-out is read back from storage and
 * resumed at the next sign-in.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { EMPTY, Subscription, catchError, merge, of, startWith, switchMap, filter } from 'rxjs';
import { DialogResetPasswordComponent } from '#lib/authentication/password-dialogs/dialog-reset-password.component';
import type { PasswordChange } from '#lib/authentication/password-dialogs/dialog-reset-password.component';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ModeSwitchComponent } from '#lib/config-forms/designer/simulator/mode-switch.component';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { getLaunchedTag } from '#lib/config-management/online/launched-tag';
import { ManageGitService } from '#lib/config-management/online/manage-git.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { PageLinkDirective } from '../page-link.directive';
import { NewProjectFormComponent } from './new-project-form.component';
import { SignInFormComponent } from './sign-in-form.component';

const MASTER = 'master';

/** Signs the designer in, and launches the branch of a project that he chooses. */
@Component({
  selector: 'app-connection-cmp',
  imports: [
    FormsModule,
    ModeSwitchComponent,
    NewProjectFormComponent,
    PageLinkDirective,
    SignInFormComponent,
  ],
  templateUrl: './connection.component.html',
  styleUrl: './connection.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ConnectionComponent implements OnDestroy {
  protected username = '';
  protected selectedProject = '';
  protected branches: string[] = [];
  protected selectedBranch = '';
  /** Launches what this tag delivers, in place of the branch. */
  protected projectTag = findLaunchedTag();
  protected showProjectForm = false;
  protected readonly env = EnvironmentLoader.env;
  protected readonly codeModes = [
    { value: 'localLazyLoad', label: 'Local (développement)' },
    { value: 'webLoading', label: 'Chargement web (production)' },
  ];

  protected readonly connection = inject(ConnectionService);
  /**
   * The application's settings service, not the browser's own localStorage object.
   */
  protected readonly localStorage = inject(ConfigLocalStorageService);
  protected readonly parameters = inject(ConfigParametersService);
  private readonly git = inject(ManageGitService);
  private readonly reload = inject(ConfigReloadService);
  private readonly configs = inject(ConfigsManagerService);
  private readonly notices = inject(NoticesService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  private readonly overlays = inject(OverlayService);
  /**
   * Holds the subscriptions that live as long as the screen. The branch request is kept apart
   * because each selection replaces it.
   */
  private readonly loads = new Subscription();
  private branchRequest = Subscription.EMPTY;

  constructor() {
    // The current state is put in front, so a designer who is already connected when the screen is
    // made gets his branches without a new sign-in.
    const connected = this.connection.connectionObs.pipe(startWith(this.connection.isConnected));
    this.loads.add(
      merge(connected, StaticConfig.configLoading.pipe(filter((state) => state === 'fullLoaded')))
        .pipe(filter(() => this.connection.isConnected))
        .subscribe(() => this.selectProject(this.findLaunchedProject() ?? this.selectedProject)),
    );
    // Has no starting value, unlike the stream above: a pending launch is resumed by a sign-in,
    // not by the mere opening of this screen.
    this.loads.add(
      this.connection.connectionObs.pipe(filter(Boolean)).subscribe(() => this.continueLaunch()),
    );
  }

  ngOnDestroy(): void {
    this.loads.unsubscribe();
    this.branchRequest.unsubscribe();
  }

  /**
   * Sorts a copy and leaves the service's list as it is. With numeric comparison "Project 2" comes
   * before "Project 10".
   */
  protected get projects(): { code: string; name: string }[] {
    return this.connection.projectList.toSorted((one, other) =>
      one.name.localeCompare(other.name, undefined, { numeric: true }),
    );
  }

  /**
   * Emptying the branches first makes a launch without a tag impossible until the new ones arrive.
   * Cancelling the previous request keeps a late answer for another project from filling the list.
   * An empty code sends no request.
   */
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

  protected get isLaunched(): boolean {
    return StaticConfig.configLoading.value !== 'no';
  }

  /**
   * A tag is enough by itself; without one, the branches must have been read, since the launch
   * relies on one of them.
   */
  protected get canLaunch(): boolean {
    return !!this.selectedProject && (!!this.projectTag || this.branches.length > 0);
  }

  protected openProject(): void {
    this.unsavedChanges.drop().subscribe(() => {
      // With a tag, a launch may come before the branches are known, and the selected branch may
      // still be that of the project chosen before. Only a branch found in the current list is
      // remembered for this project.
      if (this.branches.includes(this.selectedBranch)) {
        this.localStorage.saveCurrentGitBranch(this.selectedProject, this.selectedBranch);
      }
      // What counts from the next launch on counts now.
      this.notices.clear();
      this.reload.launchReload('WebSelectProject', this.selectedProject, this.projectTag);
    });
  }

  /** The project that is open closes. */
  protected logout(): void {
    this.unsavedChanges.drop().subscribe(() => this.connection.logout());
  }

  protected displayFormProject(): void {
    this.showProjectForm = true;
  }

  protected openDialogResetPassword(): void {
    const options = {
      data: { newPassword: '' },
      label: 'Modifier mot de passe',
      width: '500px',
      isDismissable: false,
    };
    this.overlays
      .open<PasswordChange, PasswordChange>(DialogResetPasswordComponent, options)
      .closed.subscribe((change) => {
        // Closing without a result gives undefined, which takes the same way as an empty password:
        // nothing is sent and a notice says so.
        if (change?.oldPassword && change.newPassword) {
          this.connection.resetPassword(change.oldPassword, change.newPassword);
        } else {
          this.notices.show("Sans le mot de passe actuel, rien n'a changé");
        }
      });
  }

  protected get codeMode(): string {
    return this.localStorage.getLoadingCodeMode();
  }

  /**
   * The mode must be stored before the page is left, because the navigation discards everything
   * held in memory. The target is resolved against the base address, so it also holds when the
   * application is served from a subfolder.
   */
  protected onLoadingCodeModeChange(mode: string): void {
    this.localStorage.setLoadingCodeMode(mode);
    location.assign(new URL('app-init/reload', document.baseURI));
  }

  protected loadCurrentProject(): void {
    this.unsavedChanges.drop().subscribe(() => {
      const code = this.localStorage.getSavedState().projectCode ?? '';
      // From now on it is the branch of this tab, whatever others choose.
      this.localStorage.saveCurrentGitBranch(code, this.localStorage.getCurrentGitBranch(code));
      this.configs.reloadCurrentAppState('WebLoadCurrentProject');
    });
  }

  /** A launch that was under way when the designer signed out goes on when he is back. */
  private continueLaunch(): void {
    const pending = this.localStorage.getRedirectToCodeAndTag();
    if (pending) {
      this.reload.launchReload('WebAutoRedirection', pending.code, pending.tag);
    }
  }

  /** The project that is loaded, or about to be. */
  private findLaunchedProject(): string | undefined {
    // While a launch is still pending there may be no configuration code yet, so the stored
    // redirection stands in for it. With neither, the caller keeps the project selected by hand.
    return StaticConfig.configCode ?? ConfigLocalStorageService.getRedirectTo()?.projectCode;
  }

  /** The main branch keeps no edits, so another one is proposed until the designer has chosen. */
  private chooseBranch(code: string, branches: string[]): string {
    // For a project that isn't launched, a kept "master" counts as no choice: with the branches
    // "master" and "dev", "dev" is proposed. For the launched project "master" stays. A kept
    // branch that no longer exists gives way to the first one other than "master", or to "master"
    // when there is none.
    const kept = this.localStorage.getCurrentGitBranch(code);
    const isChosen = code === this.findLaunchedProject() || kept !== MASTER;
    return isChosen && branches.includes(kept)
      ? kept
      : (branches.find((branch) => branch !== MASTER) ?? MASTER);
  }
}

/** A launch makes this screen anew. Without the tag, the next one would load the branch. */
function findLaunchedTag(): string {
  // Read from storage first, since a pending "prod" redirection names the tag being launched.
  // Otherwise the tag already launched counts, and an empty string means that the branch is used.
  const pending = ConfigLocalStorageService.getRedirectTo();
  return (pending?.type === 'prod' ? pending.tag : getLaunchedTag()) ?? '';
}
