import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { GlobalVariable, PlatformTexts, StoredPiece } from '#lib/documents/config-document';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';
import { ApiHeader } from './api-header';
import { CognitoIdentity } from './cognito-identity';
import { DatabaseManager } from './database-manager';
import { TransitionManager } from './transition-manager';

/** The settings of a whole project. */
export class ProjectGlobalConfig {
  /** Makes an empty action list. The decoder sets it, since importing the decoder would be a cycle. */
  static createActionList: () => ActionList;

  /** The route of the first page, or an expression that gives it. */
  launchPage: string;
  launchPageEvalute: boolean;
  /** An expression that tells whether the user is signed in. */
  loginTest: string | true;
  /** Whether `loginTest` decides, or the two expressions after it. */
  useCustomLoginTest: boolean;
  loginTestUsername: string;
  loginTestPassword: string;
  transparentStatusBar: boolean;
  loginPage: string;
  globalVariables: GlobalVariable[];
  enableLogsReception: boolean;
  databaseManager: DatabaseManager;
  transitionManager: TransitionManager;
  apiHeader: ApiHeader;
  cognitoIdentity: CognitoIdentity;
  bucketNameS3?: string;
  pathFileS3?: string;
  /** Runs once the configuration is loaded. */
  actionList: ActionList;
  globalCss: PlatformTexts;
  /** The base address of the project's back end, or an expression that gives it. */
  apiBaseUrl: string;
  apiBaseUrlEvaluate: boolean;

  constructor(decodedObject: DecodedObject = {}) {
    const stored = decodedObject as Partial<ProjectGlobalConfig>;
    const absentAs = <Value>(value: Value | undefined, whenAbsent: Value): Value =>
      value === undefined ? whenAbsent : value;

    this.launchPage = stored.launchPage || 'login';
    this.launchPageEvalute = absentAs(stored.launchPageEvalute, false);
    this.loginTest = absentAs(stored.loginTest, true);
    this.useCustomLoginTest = absentAs(stored.useCustomLoginTest, true);
    this.loginTestUsername = stored.loginTestUsername || '';
    this.loginTestPassword = stored.loginTestPassword || '';
    this.transparentStatusBar = absentAs(stored.transparentStatusBar, false);
    this.loginPage = stored.loginPage || 'error';
    this.globalVariables = stored.globalVariables || [];
    this.enableLogsReception = absentAs(stored.enableLogsReception, true);
    this.databaseManager = stored.databaseManager || new DatabaseManager();
    this.transitionManager = stored.transitionManager || new TransitionManager();
    this.apiHeader = stored.apiHeader || new ApiHeader();
    this.cognitoIdentity = stored.cognitoIdentity || new CognitoIdentity();
    this.bucketNameS3 = stored.bucketNameS3;
    this.pathFileS3 = stored.pathFileS3;
    this.actionList =
      stored.actionList?.className === 'ActionList'
        ? stored.actionList
        : ProjectGlobalConfig.createActionList();
    this.globalCss = stored.globalCss || { web: '', android: '', ios: '' };
    this.apiBaseUrl = stored.apiBaseUrl || '';
    this.apiBaseUrlEvaluate = stored.apiBaseUrlEvaluate || false;
  }

  /** The stored form, with every setting whatever its value. */
  getAttributes(): StoredPiece {
    return {
      class: 'ProjectGlobalConfig',
      object: {
        launchPage: this.launchPage,
        launchPageEvalute: this.launchPageEvalute,
        loginTest: this.loginTest,
        loginPage: this.loginPage,
        useCustomLoginTest: this.useCustomLoginTest,
        loginTestUsername: this.loginTestUsername,
        loginTestPassword: this.loginTestPassword,
        transparentStatusBar: this.transparentStatusBar,
        globalVariables: this.globalVariables,
        enableLogsReception: this.enableLogsReception,
        ...(this.bucketNameS3 && { bucketNameS3: this.bucketNameS3 }),
        ...(this.pathFileS3 && { pathFileS3: this.pathFileS3 }),
        databaseManager: this.databaseManager.getAttributes(),
        transitionManager: this.transitionManager.getAttributes(),
        apiHeader: this.apiHeader.getAttributes(),
        cognitoIdentity: this.cognitoIdentity.getAttributes(),
        actionList: AttributeManager.getStorableObject(this.actionList),
        globalCss: this.globalCss,
        apiBaseUrl: this.apiBaseUrl,
        apiBaseUrlEvaluate: this.apiBaseUrlEvaluate,
      },
    };
  }
}
