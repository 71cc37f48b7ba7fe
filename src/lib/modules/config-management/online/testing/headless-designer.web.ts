/*
 * Runs the designer's services in an Angular application that shows no component, so that a test
 * drives a tab by method calls. `start` renews the static state, creates the application with its
 * own notices, reloads and sign-in, and ends with a first load. The other gestures reach the
 * services through `get` and need a started tab. Edits come to `PendingCommits.addCommit`, wrapped
 * here to note their content in `saved` and their writing in `lastSave`. `close` replaces the
 * `closed` subject, by which requests and loads of the old page learn that it is gone.
 */
import '@angular/compiler';
import { HttpHeaders, provideHttpClient, withInterceptors } from '@angular/common/http';
import type { ApplicationRef, ProviderToken } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { provideTranslateService } from '@ngx-translate/core';
import {
  BehaviorSubject,
  concat,
  defer,
  EMPTY,
  firstValueFrom,
  NEVER,
  of,
  Subject,
  takeUntil,
} from 'rxjs';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { toKey } from '#lib/config-management/online/editing/change-referee';
import type { EditQuestion } from '#lib/config-management/online/editing/change-referee';
import { decodeSettings } from '#lib/config-management/online/editing/complete-settings';
import {
  applyOrigin,
  setConfigPiecesChildrenIsOrigin,
} from '#lib/config-management/online/editing/inheritance';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { changeNextLoading } from '#lib/config-management/loading/settings/next-loading';
import type { ConfigHelperRegistryEntry } from '#lib/config-management/model/registries/registry-entry';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { LoadingStep } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { registerTestKinds } from '#lib/config-management/online/tree/testing/test-configuration';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { DialogChoice } from '#lib/elements/dialog-choice/dialog-choice.definition';
import { Config } from '#lib/shared/config';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import { TestPlatform } from '../../../../../platform/testing/test-platform';
import { ConfigMigrationService } from '../config-migration.service';
import { DesignerAwsService } from '../designer-aws.service';
import { GitConsistencyService } from '../git-consistency.service';
import { NoticesService } from '../notices.service';
import type { Question } from '../notices.service';
import { OnlineConfigManagerService } from '../online-config-manager.service';
import { OnlineConfigService } from '../online-config.service';
import { PendingEditsService } from '../pending-edits.service';
import { StyleClassesService } from '../style-classes.service';
import { TranslationsService } from '../translations.service';
import { openTab } from './browser-page';
import type { DesignerProgram, DesignerSettings, WaitingEdit } from './designer-program';

/** A tab of the designer without its screens: several of them work on one project. */
export class HeadlessDesigner implements Omit<DesignerProgram, 'addAction'> {
  /**
   * Only grows: neither `start` nor `close` empties it, and `isSaved` relies on its length.
   */
  readonly saved: string[] = [];
  private application?: ApplicationRef;
  private settings!: DesignerSettings;
  /**
   * Its identity counts as much as its signal: work that kept an older subject compares it with
   * this one to see whether its page was closed.
   */
  private closed = new Subject<void>();
  private loading = Promise.resolve();
  /**
   * What `waiting` found last. `push` chooses from it, so without a call of `waiting` no edit is
   * chosen.
   */
  private listed: PendingCommit[] = [];
  /** Ends when the latest edit is on the disk. */
  private lastSave = Promise.resolve();

  get configuration(): ProjectConfiguration {
    return StaticConfig.getWholeConfig();
  }

  get isBusy(): boolean {
    return !StaticConfig.configLoading.value.startsWith('full');
  }

  async start(settings: DesignerSettings, isNew: boolean): Promise<void> {
    this.settings = settings;
    const { browser, server, project, branch } = settings;
    // Has to come before any service opens the database. A tab that goes on keeps its session
    // storage.
    openTab(browser, isNew);
    new TestPlatform().reset();
    // Follows the reset, and gives the tab the map that all tabs of this browser share.
    Object.assign(platform.settings, { texts: browser.settings });
    Config.PLATFORM_TARGET = 'web';
    EnvironmentLoaderCommon.env = {
      ...EnvironmentLoaderCommon.env,
      configUrl: server,
      configUrlOld: `${server}/`,
    };
    Object.assign(TIMERS, { consistencyCheck: settings.checkDelay });
    registerTestKinds();
    // Depends on the order in which the kinds were registered. From P, X, Y it makes P,
    // DialogChoice, Link, ActionList, Button, Y: the second entry is left out, and two of the new
    // ones are copies of the first under another name.
    const [panel, , ...others] = StaticDecoder.configHelperDeclarations;
    StaticDecoder.configHelperDeclarations = [
      panel,
      { ...(panel as ConfigHelperRegistryEntry), name: 'DialogChoice' },
      { ...(panel as ConfigHelperRegistryEntry), name: 'Link' },
      { name: 'ActionList', className: 'ActionList', definition: ActionList },
      // It has the actions of a button, and no more.
      { name: 'Button', className: 'DialogChoice', definition: DialogChoice },
      ...others,
    ];
    StaticConfig.config = StaticConfig.getBaseEmpty();
    StaticConfig.loadingStep = new BehaviorSubject<LoadingStep>('checkIfNew');
    StaticOnlineConfig.currentGitCommit = null;
    // Kept for the interceptor. When the page closes, `takeUntil` completes the request, which its
    // caller could take for an end without a response. So `NEVER` follows once the subject was
    // replaced, and the caller hears nothing more. While the page is open, `EMPTY` lets the
    // request complete as usual.
    const { closed } = this;
    this.application = await createApplication({
      providers: [
        provideHttpClient(
          // What arrives after the page was closed finds nobody.
          withInterceptors([
            (request, next) =>
              concat(
                next(request).pipe(takeUntil(closed)),
                defer(() => (closed === this.closed ? EMPTY : NEVER)),
              ),
          ]),
        ),
        provideTranslateService({ lang: 'en' }),
        { provide: NoticesService, useValue: this.createNotices() },
        {
          provide: ConfigReloadService,
          useValue: {
            // Nobody awaits this load, but `isBusy` tells of it once it has begun.
            launchReload: () => void this.load(),
            reloadCurrentPage: () => undefined,
          },
        },
        { provide: DesignerAwsService, useValue: this.createSignIn() },
      ],
    });
    // It creates the streams that others follow.
    this.get(ConfigsManagerService);
    StaticOnlineConfig.live = !!settings.liveCode;
    StaticOnlineConfig.liveCode = settings.liveCode ?? '';
    // Both wrappers are in place before the consistency service is created and the first load
    // begins, so calls from there pass through them too.
    this.watchCommits();
    this.delayChecks();
    this.get(GitConsistencyService);
    // A tab that goes on keeps its stored branch, which `openBranch` may have changed since.
    if (isNew) {
      this.get(ConfigLocalStorageService).saveCurrentGitBranch(project, branch);
    }
    await this.load();
  }

  async close(): Promise<void> {
    // An edit that counts as saved has to be on the disk before the page ends. If writing it
    // failed, this throws and the page stays open.
    await this.lastSave;
    const { closed } = this;
    // The new subject has to be there before the old one emits: the interceptor compares the two
    // during that very call, and would otherwise let the requests complete.
    this.closed = new Subject<void>();
    closed.next();
    this.application?.destroy();
    this.application = undefined;
  }

  async openBranch(branch: string): Promise<void> {
    // The load is told only the project, so the branch has to be stored before it.
    this.get(ConfigLocalStorageService).saveCurrentGitBranch(this.settings.project, branch);
    await this.load();
  }

  async waiting(): Promise<WaitingEdit[]> {
    const { failures } = this.get(PendingEditsService);
    this.listed = await this.get(PendingCommits).getCommits(...getEditedBranch());
    return this.listed.map((commit) => ({
      id: commit.id,
      content: contentOf(commit),
      failure: failures.get(commit.id),
    }));
  }

  async isChecked(): Promise<boolean> {
    return !(await this.get(PendingEditsService).findCheckTime(getEditedBranch()));
  }

  push(ids: string[], merge: boolean): Promise<void> {
    // Keeps the order of the list, not that of `ids`: with a, b, c listed, asking for c and a
    // pushes a, then c. Unknown ids are passed over.
    const chosen = this.listed.filter(({ id }) => ids.includes(id));
    return this.get(OnlineConfigService).saveConfigToWeb(false, 'a note', chosen, merge);
  }

  drop(id: string): Promise<void> {
    return this.get(PendingEditsService).drop(getEditedBranch(), id);
  }

  find(id: string): StoredPiece | undefined {
    return ConfigBrowserService.getConfigPieceById(id) ?? undefined;
  }

  setValue(id: string, name: string, value: unknown): boolean {
    const elementRaw = this.copy(id);
    elementRaw.object[name] = value;
    const { fields = {} } = elementRaw.object.inheritData ?? {};
    // A field listed in `inheritData` is set to false along with its new value: `{ text: true }`
    // becomes `{ text: false }`. Other names get no entry.
    if (name in fields) {
      fields[name] = false;
    }
    return this.save(elementRaw);
  }

  addElement(parentId: string, afterId?: string): string | undefined {
    return this.manager.addElement('Panel', parentId, afterId)?.id ?? undefined;
  }

  moveElement(id: string, parentId: string, afterId?: string): boolean {
    // The manager takes the sibling before the parent, the other way round than this method.
    return this.isSaved(() => this.manager.moveElement(id, afterId, parentId));
  }

  deleteElement(id: string): boolean {
    return this.manager.deleteElement(this.copy(id), 'setNoOrigin');
  }

  markOrigin(id: string, originLabel: string): boolean {
    const elementRaw = this.copy(id);
    // Comes before the label, which goes into `inheritData`: `Object.assign` throws if that is
    // missing.
    setConfigPiecesChildrenIsOrigin([elementRaw], true);
    Object.assign(elementRaw.object.inheritData as object, { originLabel });
    return this.save(elementRaw);
  }

  follow(id: string, originId?: string): boolean {
    return this.save(applyOrigin(this.copy(id), originId ? this.copy(originId) : null));
  }

  addPage(route: string): boolean {
    return this.manager.addPage(route, 'PageBasic');
  }

  renamePage(route: string, newRoute: string): boolean {
    // The manager is told only the new name, so the old page has to be the current one. Setting
    // the property doesn't notify the followers of the state.
    StaticConfig.currentState.value.currentRoute = route;
    return this.manager.changePageName(newRoute);
  }

  deletePage(route: string): boolean {
    return this.manager.deletePage(route);
  }

  setText(locale: string, key: string, text: string): boolean {
    // The whole table of the locale is handed over, so the other texts have to be copied along.
    // For a new locale it holds just this one.
    const table = { ...StaticConfig.translations[locale], [key]: text };
    return this.get(TranslationsService).save({ [locale]: table });
  }

  setStyle(name: string, propertyName: string, webValue: string): boolean {
    const styles = this.get(StyleClassesService);
    const properties = {
      ...styles.all[name]?.properties,
      [propertyName]: { propertyName, webValue },
    };
    styles.change({ [name]: { className: name, properties } });
    // Needs at least one page, or this throws.
    StaticConfig.currentState.value.currentRoute = StaticConfig.pagesRow[0].object.route;
    return this.isSaved(() => styles.saveWithStyles());
  }

  renameStyle(name: string, newName: string): boolean {
    return this.manager.renameCssClass(name, newName);
  }

  deleteStyle(name: string): boolean {
    return this.manager.deleteCssClass(name);
  }

  changeSettings(change: (settings: ProjectConfiguration['globalConfig']['object']) => void) {
    const settings: object = structuredClone(StaticConfig.globalConfigEdited.getAttributes());
    // Both names stand for the same clone, so what `change` does in place reaches `decodeSettings`
    // as well.
    const newGlobalConfig = settings as ProjectConfiguration['globalConfig'];
    change(newGlobalConfig.object);
    StaticConfig.config.globalConfigEdited = decodeSettings(settings);
    return this.manager.saveConfigRaw({ type: 'globalConfig', newGlobalConfig });
  }

  addAsset(name: string): boolean {
    return this.manager.saveConfigRaw({ type: 'addAsset', newAsset: { name, assetName: name } });
  }

  async migrate(key: string): Promise<boolean> {
    // Any other outcome counts as not saved.
    return (await this.get(ConfigMigrationService).migrate(key)) === 'saved';
  }

  private get manager(): OnlineConfigManagerService {
    return this.get(OnlineConfigManagerService);
  }

  private copy(id: string): StoredPiece {
    // The copy keeps gestures from changing the loaded tree before the save. An unknown id gives
    // undefined, on which `setValue` throws.
    return structuredClone(this.find(id) as StoredPiece);
  }

  protected save(elementRaw: StoredPiece): boolean {
    return this.manager.saveConfigRaw({ type: 'updateElement', elementRaw, orphanRemove: false });
  }

  /** Some gestures answer nothing. */
  private isSaved(act: () => void): boolean {
    // Counts only what is saved before `act` returns: from 3 to 4 entries is true, a later save is
    // missed.
    const before = this.saved.length;
    act();
    return this.saved.length > before;
  }

  /** As the loading page does, whose user tries again until it works. */
  private load(): Promise<void> {
    const { closed } = this;
    const load = async () => {
      StaticConfig.configLoading.next('started');
      // Ends with a load that worked or with the closing of the page. Each round empties the
      // configuration again, because a failed one may have left parts behind.
      while (closed === this.closed) {
        StaticConfig.emptyConfigs();
        changeNextLoading({ redirecTo: { type: 'config', projectCode: this.settings.project } });
        try {
          await firstValueFrom(this.get(ConfigsManagerService).loadConfigs());
          // Set before "fullLoaded" is announced, so whoever waits for that finds a valid route.
          StaticConfig.currentState.value.currentRoute = StaticConfig.pagesRow[0].object.route;
          StaticConfig.configLoading.next('fullLoaded');
          return;
        } catch (failure) {
          console.error('The tab loads again', failure);
          await new Promise((resolve) => setTimeout(resolve, 10));
        }
      }
    };
    // Loads queue up, since two at once would empty the static configuration under each other.
    this.loading = this.loading.then(load);
    return this.loading;
  }

  /** On a busy machine a push may take longer than this designer waits. */
  private delayChecks(): void {
    const edits = this.get(PendingEditsService);
    // Bound before the method is replaced, so the wrapper reaches the original and not itself.
    const check = edits.checkPushed.bind(edits);
    edits.checkPushed = async (place) => {
      await this.settings.beforeCheck();
      return check(place);
    };
  }

  private watchCommits(): void {
    const pending = this.get(PendingCommits);
    const add = pending.addCommit.bind(pending);
    pending.addCommit = (project, branch, commit) => {
      // Noted at once, not after the writing, which is what lets `isSaved` compare lengths. The
      // caller still gets the promise of the write.
      this.saved.push(contentOf(commit));
      return (this.lastSave = add(project, branch, commit));
    };
  }

  private createNotices(): Pick<NoticesService, 'show' | 'clear' | 'ask' | 'chooseValues'> {
    return {
      show: (text) => this.settings.listen(text),
      clear: () => undefined,
      ask: ({ title, message }: Question) => {
        this.settings.listen(`${title}: ${message}`);
        return of(true);
      },
      chooseValues: (questions: EditQuestion[]) => {
        // Choices belong to the questions by position, so they need the same order and length.
        // Without any, undefined is passed on instead of a map.
        const choices = this.settings.choose(questions);
        return of(
          choices && new Map(questions.map(({ place }, index) => [toKey(place), choices[index]])),
        );
      },
    };
  }

  private createSignIn(): object {
    const session = { getIdToken: () => ({ getJwtToken: () => 'token' }) };
    return {
      loadUserSession: () => of(session),
      getKeptUsername: () => 'designer',
      postInfoApiUserPools: () => of({}),
      getInfoApiUserPools: () => of({}),
      getAccessHeaders: () => new HttpHeaders({ Authorization: this.settings.authorization }),
    };
  }

  private get<Service>(token: ProviderToken<Service>): Service {
    // Throws before `start` and after `close`, when there is no application.
    return (this.application as ApplicationRef).injector.get(token);
  }
}

function contentOf({ change, before, impactedConfig }: PendingCommit): string {
  // Leaves out the id, so an edit that has to wait again under another id compares as equal. A
  // missing part becomes null in the array and keeps its place.
  return JSON.stringify([change, before, impactedConfig]);
}
