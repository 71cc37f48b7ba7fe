import { Directive, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { showToast } from '#lib/actions/display-toast/show-toast';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { ConfigInfo } from '#lib/documents/config-document';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import type { KnownProject } from '#lib/elements/known-project/known-project.definition';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { ConfigLiveService } from '#variant/config-management/loading/config-live.service';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import type { ConfigManagerMultiDefinition } from './config-manager-multi.definition';
import { ProjectLookup } from './project-lookup.service';

/** Where each project keeps the projects that its users opened from it. */
const STORE_KEY = 'configMultiAccessible';

/** The names of projects by their codes and tags, joined by "-". */
export type AccessibleProjects = Record<string, string>;

/** Leaves the running project for another one, which the user names or picks. */
@Directive()
export abstract class ConfigManagerMultiCommonComponent extends BlockAbstract<ConfigManagerMultiDefinition> {
  readonly env = EnvironmentLoader.env;
  /** The code of a project, with or without a tag. */
  selectedConfigCode?: string;
  /** Whether a project opens as its designer edits it. */
  live = false;

  protected readonly localStorage = inject(ConfigLocalStorageService);
  protected readonly translate = inject(TranslateService);
  protected readonly lookup = inject(ProjectLookup);
  private readonly configsManager = inject(ConfigsManagerService);
  private readonly reloadService = inject(ConfigReloadService);
  private readonly liveService = inject(ConfigLiveService);
  private readonly accessStore = inject(AccessStoreService);
  private readonly updateStore = inject(UpdateStoreService);
  private readonly unsavedPage = inject(UnsavedPageService);

  readonly projects = this.getAccessibleProjects();

  /** Opens the project that the user typed, by the name or code of a known one or by any other code. */
  onValidate(typed: string): void {
    // The keyboard of a phone puts a blank behind the words that it proposes.
    const text = typed.trim();
    if (!text) {
      this.toast('code_required');
      return;
    }
    const known = this.knownProjects.find(({ name, code }) => name === text || code === text);
    if (known) {
      this.selectedConfigCode = known.code;
      this.onLaunch();
    } else {
      this.launchOrValidate(text, undefined, true);
    }
  }

  onLaunch(): void {
    if (!this.selectedConfigCode) {
      this.toast('project_required');
      return;
    }
    // A tag may hold more of them.
    const [code, ...tag] = this.selectedConfigCode.split('-');
    this.launchOrValidate(code, tag.join('-') || undefined, false);
  }

  launchOrValidate(projectCode: string, tag: string | undefined, remember: boolean): void {
    this.lookup.find(projectCode, tag).subscribe({
      next: (info) => {
        if (remember) {
          this.addProjectToAccesibleProjects(info);
        }
        this.reload(info.projectCode, info.tag);
      },
      error: (failure: unknown) => {
        console.error('Code not valid or internet connection issue', failure);
        this.toast('code_error');
      },
    });
  }

  addProjectToAccesibleProjects({ projectCode, tag, name }: ConfigInfo): void {
    const projects = { ...this.getAccessibleProjects(), [`${projectCode}-${tag}`]: name ?? '' };
    this.updateStore.setData(STORE_KEY, projects, true);
  }

  getAccessibleProjects(): AccessibleProjects {
    return this.accessStore.getData<AccessibleProjects>(STORE_KEY, 'static', true) ?? {};
  }

  reload(projectCode: string, tag: string): void {
    this.leavePage(() => {
      if (this.live) {
        this.liveService.getConfigInfoAndManageFullReload(projectCode);
      } else {
        this.reloadService.launchReload('ConfigManagerMultiLoadCode', projectCode, tag);
      }
    });
  }

  /** Goes on with the project that was open before. */
  loadCurrentProject(): void {
    this.leavePage(() =>
      this.configsManager.reloadCurrentAppState(
        this.live ? 'MobileLiveFullReload' : 'ConfigManagerMultiLoadCode',
      ),
    );
  }

  /** The projects that the element offers from the start. */
  protected get knownProjects(): KnownProject[] {
    return withoutDismissed(this.elementDefinition.knonwProjects);
  }

  protected get canLoadCurrentProject(): boolean {
    return (
      !!this.elementDefinition.currentProjectLoadingAvailable &&
      this.localStorage.savedStateAvailable()
    );
  }

  private leavePage(openProject: () => void): void {
    this.unsavedPage.leave(() => of(openProject())).subscribe();
  }

  protected toast(text: string): void {
    if (text) {
      this.translate.get(text).subscribe(showToast);
    }
  }
}
