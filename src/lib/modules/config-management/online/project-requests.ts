/*
 * Builds the addresses and bodies of the requests about projects, code versions, tags,
 * redirections and saved configurations, and hands back their observables without catching errors.
 * An address starts from one of two bases, through newer or older, and those about the edited
 * project take its code at the time of the call. Lists of versions are sorted here, whatever order
 * they arrive in. Going back to a saved version also starts a reload of the designer, and one
 * listing keeps its result in static state.
 */
import { inject } from '@angular/core';
import { map, switchMap, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { path } from '#lib/config-management/loading/request-path';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type {
  BackEndSchema,
  CodeVersion,
  ConfigVersionToSave,
  NewProject,
  ProjectTag,
  Redirection,
  SavedConfigVersion,
  SavedVersionType,
} from '#lib/documents/server-messages';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ConfigHttpService } from './config-http.service';
import { SavedVersionReloadService } from './saved-version-reload.service';

/** The requests that manage projects, and what devices get of them. Their failures are the screens' to show. */
export abstract class ProjectRequests {
  protected readonly http = inject(ConfigHttpService);
  protected readonly savedVersion = inject(SavedVersionReloadService);

  /** The project goes without a configuration when only the first of the two requests worked. */
  createProject(project: NewProject): Observable<unknown> {
    // The code comes from the new project, since the edited one may be another.
    const configuration = this.older(path`${project.Item.code.S}/config`);
    // The second request leaves only once the first has answered, so a refused creation sends no
    // configuration.
    return this.http
      .post(this.older('create'), project)
      .pipe(switchMap(() => this.http.put(configuration, StaticConfig.getBaseConfigEmpty())));
  }

  /** Newest first. */
  getVersionCodes(): Observable<CodeVersion[]> {
    return this.http
      .get<CodeVersion[]>(this.newer('/js-code-version/get-all'))
      .pipe(map((versions) => sortDescending(versions, 'version')));
  }

  deleteVersionCodes(id: string): Observable<unknown> {
    return this.http.delete(this.newer(path`/js-code-version/delete/${id}`));
  }

  deleteAllTestVersions(): Observable<unknown> {
    return this.http.delete(this.newer('/js-code-version/delete/all-test-versions'));
  }

  /** Makes the project's tables on its back end, or changes them. */
  updateBackEnd(schema: BackEndSchema): Observable<unknown> {
    // The schema is spread last: a projectCode of its own would replace that of the edited
    // project.
    const { code: projectCode } = this;
    return this.http.post(this.newer(path`/back/${projectCode}/create-or-update`), {
      projectCode,
      ...schema,
    });
  }

  /**
   * The caller names the project, while adding, editing and deleting go to the edited one.
   * Redirections work the same way.
   */
  getProjectTags(projectCode: string): Observable<ProjectTag[]> {
    return this.http.get(this.newer(path`/tag/${projectCode}/get-all`));
  }

  addTag(tag: ProjectTag): Observable<unknown> {
    return this.http.post(this.newer(path`/tag/${this.code}/create`), tag);
  }

  /**
   * The id travels in the body with the rest of the tag; only a deletion puts it in the address.
   */
  editTag(tag: ProjectTag): Observable<unknown> {
    return this.http.put(this.newer(path`/tag/${this.code}/update`), tag);
  }

  deleteTag({ id }: ProjectTag): Observable<unknown> {
    return this.http.delete(this.newer(path`/tag/${this.code}/delete/${id}`));
  }

  getRedirections(projectCode: string): Observable<Redirection[]> {
    return this.http.get(this.newer(path`/redirection/${projectCode}/get-all`));
  }

  addRedirection(redirection: Redirection): Observable<unknown> {
    return this.http.post(this.newer(path`/redirection/${this.code}/create`), redirection);
  }

  editRedirection(redirection: Redirection): Observable<unknown> {
    return this.http.put(this.newer(path`/redirection/${this.code}/update`), redirection);
  }

  deleteRedirection({ id }: Redirection): Observable<unknown> {
    return this.http.delete(this.newer(path`/redirection/${this.code}/delete/${id}`));
  }

  /** The versions that were saved by hand, newest first. */
  getUserConfigVersion(): Observable<SavedConfigVersion[]> {
    return this.listConfigVersions('user');
  }

  /** The versions that the server saved by itself, newest first. */
  getConfigVersions(): Observable<SavedConfigVersion[]> {
    return this.listConfigVersions('auto');
  }

  /**
   * The list is also kept in StaticOnlineConfig. A request that fails leaves the previous list
   * there, as only an answer replaces it.
   */
  listUserConfigVersions(): Observable<SavedConfigVersion[]> {
    return this.getUserConfigVersion().pipe(
      tap((versions) => (StaticOnlineConfig.userConfigVersions = versions)),
    );
  }

  /** Saves the configuration as it is edited at the time of the call. */
  saveConfigVersion(
    versionName: string,
    versionDescription: string,
  ): Observable<{ config: SavedConfigVersion }> {
    const config = StaticConfig.getWholeConfig();
    const [, branchName] = getEditedBranch();
    const version: ConfigVersionToSave = {
      config,
      type: 'user',
      versionName,
      versionDescription,
      branchName,
    };
    return this.http.put(this.older(path`${this.code}/config`), version);
  }

  deleteConfigVersion({ id }: SavedConfigVersion): Observable<unknown> {
    // The id goes in the body of the DELETE, the address being the same as for saving.
    return this.http.delete(this.older(path`${this.code}/config`), { body: { configId: id } });
  }

  /** Makes a tag deliver a saved version. */
  setTagtoConfig(tagId: string, { id }: SavedConfigVersion): Observable<unknown> {
    return this.http.put(this.older(path`${this.code}/tag/set-config`), { configId: id, tagId });
  }

  /** Goes back to a saved version, and loads it. Emits the branch that has it again, if the server names it. */
  configVersionChange(configId: string): Observable<{ branch?: string } | null> {
    // Noted before the request: reloadIn compares it with what is open when the answer comes, and
    // does nothing if another branch was opened meanwhile.
    const place = getEditedBranch();
    return this.http
      .put<{ branch?: string } | null>(this.older(path`${this.code}/changepointer`), { configId })
      .pipe(tap(() => this.savedVersion.reloadIn(place)));
  }

  getProjectLogs(params: Record<string, string>): Observable<unknown> {
    return this.http.get(this.older(path`${this.code}/log`), { params });
  }

  /**
   * Read anew at each use, so that requests follow a change of project. It is empty when no code
   * is set.
   */
  protected get code(): string {
    return StaticConfig.configCode ?? '';
  }

  /**
   * The two parts are joined as they are: addresses given here start with a slash, those given to
   * older do not.
   */
  protected newer(address: string): string {
    return `${EnvironmentLoader.getConfigUrl()}${address}`;
  }

  /**
   * The type goes as a query parameter; 'user' is also what saveConfigVersion writes.
   */
  private listConfigVersions(type: SavedVersionType): Observable<SavedConfigVersion[]> {
    return this.http
      .get<SavedConfigVersion[]>(this.older(path`${this.code}/config/list`), { params: { type } })
      .pipe(map((versions) => sortDescending(versions, 'date')));
  }

  private older(address: string): string {
    return `${EnvironmentLoader.getConfigUrlProjectOld()}${address}`;
  }
}

/** Compares texts as the server gives them. */
function sortDescending<Item>(items: Item[], field: keyof Item): Item[] {
  // Sorts a copy. From a, c, b it makes c, b, a: a is less than c, which gives 1 and puts it
  // after. Equal values give 0 and keep the server's order, the sort being stable.
  return items.toSorted((one, other) =>
    one[field] === other[field] ? 0 : one[field] < other[field] ? 1 : -1,
  );
}
