/*
 * Fills the phone's project picker and its two settings, live mode and code loading mode, on top
 * of what ConfigManagerMultiCommonComponent does. The picker rests on two parallel arrays that
 * getProjects builds together; onchangeProject reads the code at the chosen index into
 * selectedConfigCode. Live mode goes both to the stored settings and to a static setter of
 * ConfigLocalStorageService, while the code loading mode goes to the stored settings alone.
 */
import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import type { OnInit } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigManagerMultiCommonComponent } from './config-manager-multi.component.common';
import { ProjectLookup } from './project-lookup.service';

/** What the shell runs, and how the user reads it. */
const CODE_LOADING_MODES = [
  { mode: 'localLazyLoad', caption: 'Local (développement)' },
  { mode: 'webLoading', caption: 'Chargement web (production)' },
  { mode: 'webLoadingDebug', caption: 'Debug production' },
];

@Component({
  selector: 'app-config-manager-multi-cmp',
  imports: [TranslatePipe],
  templateUrl: './config-manager-multi.component.phone.html',
  styleUrl: './project-fields.css',
  providers: [ProjectLookup],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ConfigManagerMultiComponent
  extends ConfigManagerMultiCommonComponent
  implements OnInit
{
  override live = this.localStorage.getLiveMode();

  projectItems: string[] = [];
  /** The code of each item. */
  projectCodes: (string | undefined)[] = [];
  projectIndex = 0;

  readonly codeLoadingModes = CODE_LOADING_MODES.map(({ caption }) => caption);
  /**
   * With no stored mode (undefined) this gives 0, the local one. A stored mode that
   * CODE_LOADING_MODES lacks throws here, while the component is being constructed.
   */
  codeLoadingModeIndex = this.convertCodeLoadingModeToIndex(this.localStorage.getLoadingCodeMode());

  constructor() {
    super();
    // Field initialisers run right after super(), so live already holds the stored choice here.
    ConfigLocalStorageService.setNextLoadingLaunchLive(this.live);
  }

  ngOnInit(): void {
    this.getProjects();
  }

  /** Lists the known projects, and those that the user opened before. */
  getProjects(): void {
    const { defaultProjectCode } = this.env;
    const known = this.knownProjects.map(({ name, code }) => ({ name, code }));
    const opened = Object.entries(this.projects)
      // The picker stands in the default project, which is open already.
      .filter(([code]) => !defaultProjectCode || !code.startsWith(defaultProjectCode))
      .map(([code, name]) => ({ name, code }));
    const title = this.translate.instant('config_manager_multi_select_project');
    // The title takes index 0 with an empty code, so choosing it again clears the selection. Both
    // arrays below come from this one list and must keep its order, since the index is their sole
    // link.
    const projects = [{ name: title, code: '' }, ...known, ...opened];
    this.projectItems = projects.map(({ name }) => name ?? '');
    this.projectCodes = projects.map(({ code }) => code);
  }

  onchangeProject({ target }: Event): void {
    this.projectIndex = (target as HTMLSelectElement).selectedIndex;
    this.selectedConfigCode = this.projectCodes[this.projectIndex];
  }

  onAutoReloadChange({ target }: Event): void {
    this.live = (target as HTMLInputElement).checked;
    this.localStorage.setLiveMode(this.live);
    ConfigLocalStorageService.setNextLoadingLaunchLive(this.live);
  }

  /** The shell follows the choice at its next start or reload. */
  onchangeCodeLoadingMode({ target }: Event): void {
    const index = (target as HTMLSelectElement).selectedIndex;
    this.localStorage.setLoadingCodeMode(this.convertCodeLoadingModeIndexToValue(index));
  }

  convertCodeLoadingModeToIndex(mode = 'localLazyLoad'): number {
    const index = CODE_LOADING_MODES.findIndex((each) => each.mode === mode);
    if (index < 0) {
      throw new Error(`Value not permited:  ${mode}`);
    }
    return index;
  }

  convertCodeLoadingModeIndexToValue(index: number): string {
    // For an array, `in` tests the index itself: 0 to 2 pass, while -1, which a select reports
    // when nothing is chosen, throws.
    if (!(index in CODE_LOADING_MODES)) {
      throw new Error(`Index not permited: ${index}`);
    }
    return CODE_LOADING_MODES[index].mode;
  }
}
