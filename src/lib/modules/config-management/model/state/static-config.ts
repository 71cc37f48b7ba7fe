import { of } from 'rxjs';
import type { BehaviorSubject, Observable } from 'rxjs';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import type {
  ConfigVersion,
  ProjectConfiguration,
  StoredPage,
  Table,
  TableField,
  Translations,
} from '#lib/documents/config-document';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { ConfigState } from './config-state';
import { Workplace } from './workplace';

/** How far loading has come. The application is usable from "fullLoaded" or "fullReloaded" on. */
export type ConfigLoadingState = 'no' | 'started' | 'configLoaded' | 'fullLoaded' | 'fullReloaded';
export type LoadingStep = 'checkIfNew' | 'noNew' | 'dlNew' | 'executeActions' | 'end';
/** The overlay that is open over the page, if any. */
export type SpecialPage = 'modal' | 'drawer' | 'media-modal' | null;

/** The data of the page on screen. */
export interface CurrentState {
  entryData: Record<string, unknown> | null;
  currentRoute: string;
  flowData: Record<string, Record<string, unknown>> | null;
}

/** A cloud sign-in token; the time is in seconds since 1970. */
export interface CognitoToken {
  token: string;
  timestamp: number;
}

/** The loaded project configuration, one for the whole process. The loader fills it. */
export class StaticConfig {
  // The loader's main service creates these streams, the loading page the step.
  static configLoading: BehaviorSubject<ConfigLoadingState>;
  static loadingStep: BehaviorSubject<LoadingStep>;
  static currentState: BehaviorSubject<CurrentState>;
  static currentPage: BehaviorSubject<PageBaseDefinition | null>;
  static currentPageSpecial: BehaviorSubject<SpecialPage>;

  // Packaging the library writes its code version over these texts.
  static readonly jsCodeVersion: string = '__jsCodeVersion__';
  static readonly jsCodeVersionId: string = '__jsCodeVersionId__';

  static lastGetCognitoToken: CognitoToken | null = null;
  /** The name of the open local database. */
  static currentDbName?: string;

  static get config(): ConfigState {
    return Workplace.current.config;
  }

  static set config(config: ConfigState) {
    Workplace.current.openProject(config);
  }

  static get configCode(): string | null {
    return this.getDefinedConfig().code;
  }

  static get configTag(): string | null {
    return this.getDefinedConfig().tag;
  }

  static get pagesRow(): StoredPage[] {
    return this.configRaw.pages;
  }

  static get globalConfigRaw(): ProjectConfiguration['globalConfig'] {
    return this.configRaw.globalConfig;
  }

  static get globalConfigDecoded(): ProjectGlobalConfig {
    return this.config.globalConfigDecoded as ProjectGlobalConfig;
  }

  static get globalConfigEdited(): ProjectGlobalConfig {
    return this.config.globalConfigEdited as ProjectGlobalConfig;
  }

  static get translations(): Translations {
    return this.config.translations;
  }

  static get databaseManager(): DatabaseManager {
    return this.globalConfigDecoded.databaseManager;
  }

  /** Emits the base address of the project's back end. */
  static get apiBaseUrl(): Observable<string> {
    const { apiBaseUrl, apiBaseUrlEvaluate } = this.globalConfigDecoded;
    return apiBaseUrlEvaluate === true
      ? StaticServiceAccessor.getService('evalService').getValue(apiBaseUrl, {})
      : of(apiBaseUrl);
  }

  /** The column that matches a document of the table with the back end. */
  static getUniqKey(tableName: string): string {
    const table = this.findTable(tableName);
    if (!table) {
      throw new Error(`no table defined with name ${tableName}`);
    }
    return table.uniqKey || 'api_id';
  }

  /** The fields of the table that refer to documents of other tables. */
  static getRelations(tableName: string): TableField[] {
    const table = this.findTable(tableName);
    if (!table) {
      throw new Error(`table ${tableName} is not defined in databasManager`);
    }
    return table.fields.filter((field) => field.type === 'RELATION');
  }

  /** The loaded document with the installed translations. Its parts are shared, not copied. */
  static getWholeConfig(): ProjectConfiguration {
    const { globalConfig, pages, tests, css, assets } = this.configRaw;
    return { globalConfig, pages, tests, translations: this.translations, css, assets };
  }

  /** Forgets the loaded configuration; a reload begins with it. */
  static emptyConfigs(): void {
    this.config = this.getBaseEmpty();
    this.currentState.next({ entryData: {}, currentRoute: '', flowData: null });
  }

  static getBaseEmpty(): ConfigState {
    return {
      code: null,
      tag: null,
      configInfo: null,
      configVersion: null,
      globalConfigDecoded: null,
      globalConfigEdited: null,
      translations: {},
      cssString: { web: '', android: '', ios: '' },
      globalValues: [],
    };
  }

  /** The first configuration of a new project. */
  static getBaseConfigEmpty(): ConfigVersion {
    return {
      configRaw: {
        globalConfig: {
          class: 'ProjectGlobalConfig',
          object: {
            databaseManager: { class: 'DatabaseManager', object: { migrations: {}, tables: {} } },
            launchPage: 'login',
            launchPageEvalute: false,
            loginTest: '',
            loginPage: 'login',
            globalVariables: [],
            transitionManager: { class: 'TransitionManager', object: { flows: [] } },
            actionList: [],
            apiBaseUrl: '',
            apiBaseUrlEvaluate: false,
          },
        },
        pages: [
          {
            class: 'PageBasic',
            object: {
              backButtonBehavior: 'default',
              backButtonRestricPages: [],
              backButtonActionList: null,
              component: 'PageBasicComponent',
              elements: [],
              id: 'PageBasic-login',
              loginProtected: false,
              pageType: 'PageBasic',
              route: 'login',
              style: '',
              menu: false,
            },
          },
        ],
        tests: { scenarios: [], tag: '', coreCommitId: '' },
        translations: {},
        css: {},
        assets: [],
      },
      projectCode: '1234',
      configCommitId: '52',
    };
  }

  private static get configRaw(): ProjectConfiguration {
    return (this.config.configVersion as ConfigVersion).configRaw;
  }

  private static getDefinedConfig(): ConfigState {
    const config = this.config as ConfigState | null;
    if (!config) {
      throw new Error('config not defined');
    }
    return config;
  }

  private static findTable(tableName: string): Table | undefined {
    return this.databaseManager.tables[tableName];
  }
}

StaticConfig.config = StaticConfig.getBaseEmpty();
DatabaseManager.getProjectCode = () => StaticConfig.configCode;
