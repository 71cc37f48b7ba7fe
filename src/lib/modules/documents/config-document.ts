/** A piece as configurations hold it: its registry name, and the values that differ from its defaults. */
export interface StoredPiece<Values extends object = StoredObject> {
  class: string;
  object: Values;
}

/** The stored values of a piece. Child pieces nest in them as stored pieces. */
export interface StoredObject {
  id?: string;
  inheritData?: InheritData;
  [property: string]: unknown;
}

/** Which origin a piece follows, and with which properties. Only the designer resolves it. */
export interface InheritData {
  origin?: string | null;
  fields?: Record<string, boolean>;
  isOrigin?: boolean;
  originLabel?: string;
}

export interface StoredPageObject extends StoredObject {
  route: string;
  elements?: StoredPiece[];
}
export type StoredPage = StoredPiece<StoredPageObject>;

/** The whole description of an application. */
export interface ProjectConfiguration {
  globalConfig: StoredPiece<StoredGlobalConfig>;
  pages: StoredPage[];
  tests: TestsDocument | null;
  translations: Translations;
  css: StyleClasses;
  assets: Asset[];
}

/** The global settings as stored. Documents made elsewhere may lack any of them. */
export interface StoredGlobalConfig {
  launchPage?: string;
  launchPageEvalute?: boolean | null;
  loginTest?: string | true;
  loginPage?: string;
  useCustomLoginTest?: boolean;
  loginTestUsername?: string;
  loginTestPassword?: string;
  transparentStatusBar?: boolean;
  globalVariables?: GlobalVariable[];
  enableLogsReception?: boolean;
  bucketNameS3?: string;
  pathFileS3?: string;
  databaseManager?: StoredPiece<StoredDatabaseManager>;
  transitionManager?: StoredPiece<StoredTransitionManager>;
  apiHeader?: StoredPiece<StoredApiHeader>;
  cognitoIdentity?: StoredPiece<StoredCognitoIdentity>;
  /** An empty list in projects that never had a global action. */
  actionList?: StoredPiece | never[];
  globalCss?: PlatformTexts;
  apiBaseUrl?: string;
  apiBaseUrlEvaluate?: boolean;
}

/** A text that the decoder replaces; the value of "onTag" variables comes with the loaded tag. */
export interface GlobalVariable {
  type: 'static' | 'onTag';
  searchValue: string;
  replaceValue?: string;
}

/** What a tag puts in place of an "onTag" variable; the key is the whole search text. */
export interface GlobalValue {
  key: string;
  value: string;
}

/** One text for each platform. */
export interface PlatformTexts {
  web: string;
  android: string;
  ios: string;
}

export interface StoredDatabaseManager {
  tables?: Tables | null;
  /** An empty list in old projects without a migration. */
  migrations?: Migrations | never[] | null;
  awsDatabaseName?: string;
}

/** The tables of the local database by name. */
export type Tables = Record<string, Table>;
/** The schema's history by migration id, oldest first. */
export type Migrations = Record<string, Migration>;

export interface Table {
  name: string;
  fields: TableField[];
  /** The field that matches a document with the back end; "api_id" when empty. */
  uniqKey?: string | null;
}

export type TableFieldType =
  | 'RELATION'
  | 'INTEGER'
  | 'NUMERIC'
  | 'REAL'
  | 'VARCHAR(60)'
  | 'VARCHAR(255)'
  | 'TEXT'
  | 'BOOLEAN'
  | 'IMAGE'
  | 'VIDEO'
  | 'JSON';

export interface TableField {
  name: string;
  type: TableFieldType;
  /** For "RELATION": the related table and the field of its documents to show. */
  relation?: { dbName: string; objectFieldName: string };
}

export interface MigrationField extends TableField {
  /** The previous name of a column that an "updateColumn" migration changes. */
  oldName?: string;
}

export type MigrationType =
  'createTable' | 'addColumn' | 'deleteColumn' | 'updateColumn' | 'customSQL';

export interface Migration {
  id: string;
  /** A migration that the designer just added has no type yet. */
  type?: MigrationType | null;
  disabled?: boolean;
  tableName?: string;
  fields?: MigrationField[];
  customSql?: string;
}

export interface StoredTransitionManager {
  flows: Flow[];
}

/** Values that travel from page to page. */
export interface Flow {
  name: string;
  pageGroups: PageGroup[];
}

export type PageGroupType = 'write' | 'exit' | 'read' | 'delete';

/** What a flow does when one of the pages is left (write, exit) or opened (read, delete). */
export interface PageGroup {
  /** One comma-separated text while the designer edits it. */
  routes: string[] | string;
  type: PageGroupType;
  /** The order of the read groups of a page, highest first. */
  usePriority?: number;
  /** "onlyFirst": skipped when a read group of higher priority applied. */
  useType?: string;
  /** The only link action that a write group listens to. */
  actionRefCondition?: string;
  writeVariables?: FlowWriteVariable[];
  readVariables?: FlowReadVariable[];
  /** One comma-separated text while the designer edits it. */
  deleteVariables?: string[] | string;
  exitMessage?: string;
}

export interface FlowWriteVariable {
  type: 'constantValue' | 'contextElement' | 'evalElement' | 'databaseElement' | 'currentRoute';
  value?: unknown;
  /** The flow variable that receives the value. */
  key: string;
  /** Expressions that give the table and the local id of a document. */
  databaseElement?: { evalDatabase: string; evalId: string };
}

export interface FlowReadVariable {
  type: 'storedVariable' | 'constantValue' | 'loadDbDocFromLobalId';
  value?: unknown;
  /** The entry data key that receives the value. */
  key: string;
  /** The flow variable that holds the local id of a document. */
  id?: string;
  table?: string;
}

export interface StoredApiHeader {
  headers: ApiHeaderEntry[];
  authenticationKey: string;
}

/** A header of every request to the project's back end; `evaluate` makes the value an expression. */
export interface ApiHeaderEntry {
  key: string;
  value: string;
  evaluate?: boolean;
}

export interface StoredCognitoIdentity {
  userPoolId: string;
  clientId: string;
  paranoia: number | null;
  identityPool: string;
  apiURL: string;
  region: string;
}

/** Texts by language code, then by translation key. */
export type Translations = Record<string, Record<string, string>>;

/** The project's style classes by name. */
export type StyleClasses = Record<string, StyleClass>;

export interface StyleClass {
  className: string;
  properties: Record<string, StyleProperty>;
}

export interface StyleProperty {
  propertyName: string;
  webValue?: string | null;
  webUnit?: string | null;
  androidValue?: string | null;
  androidUnit?: string | null;
  iosValue?: string | null;
  iosUnit?: string | null;
  /** The designer keeps the ios value equal to the android one. */
  iosAndroidSame?: boolean;
  /** The designer derives both mobile values from the web one. */
  webMobileSame?: boolean;
}

export interface Asset {
  /** The name by which pieces refer to the asset. */
  name: string;
  /** The name of the asset's stored file. */
  assetName: string;
}

/** The automatic tests of the project's phone application, which only the designer reads. */
export interface TestsDocument {
  scenarios: TestScenario[];
  /** The tag that the tested application loads. */
  tag: string;
  /** The code that the tested application is built from. */
  coreCommitId: string;
}

export interface TestScenario {
  name: string;
  comment: string;
  /** A text once somebody typed it. */
  order: number | string;
  steps: TestStep[];
  connectionType: 'clearData' | 'fullReinstall' | 'noReset';
  enabled: boolean;
}

export interface TestStep {
  type: 'check' | 'action' | 'sql';
  description: string;
  enabled: boolean;
  checkType?: 'isDisplayed' | 'asProperty';
  property?: string;
  propertyValue?: string;
  actionType?: string;
  actionParam?: string;
  targetSelectorType?: 'Text' | 'Id' | 'AccessibilityId' | 'Xpath' | 'ClassName' | 'NoElement';
  targetSelector?: string;
  /** A text once somebody typed it. */
  targetSelectorIndex?: number | string;
  fileName?: string;
  host?: string;
  database?: string;
  user?: string;
  password?: string;
  projectCode?: string | null;
}

/** What the configuration server says of a project's tag, branch or live slot. */
export interface ConfigInfo {
  projectCode: string;
  tag: string;
  name?: string;
  configCommitId?: string;
  globalValues?: GlobalValue[];
  /** Part of the name of the project's local database. */
  databaseInstanceName?: string;
  /** The newest change of the live slot: the version then comes from there. */
  lastLiveId?: string;
  beforeLastLiveId?: string;
  projectCodeVersion?: CodeVersionRecord;
  /** What is wrong in the project's files. Only a server at which they are edited tells it. */
  faults?: string[];
}

/** The code package that a project needs, and where each platform finds it. */
export interface CodeVersionRecord {
  versionCodeId: string;
  versionCodeName: string;
  /** Relative to the address of the server; empty for the library that applications carry. */
  androidFile: string;
  iosFile: string;
  webFileConfig: string;
  webFileNoConfig: string;
}

/** A project configuration as one commit or the live slot holds it. */
export interface ConfigVersion {
  projectCode: string;
  tag?: string;
  name?: string;
  configCommitId: string;
  configRaw: ProjectConfiguration;
}

/** The parts that a designer's commit changed, each whole. */
export interface ImpactedConfig {
  globalConfig?: ProjectConfiguration['globalConfig'];
  css?: StyleClasses;
  tests?: TestsDocument;
  translations?: Translations;
  assets?: Asset[];
  pages?: StoredPage[];
  /** Routes of the pages that the commit deleted, written only when there are some. */
  deletedRoutes?: string[];
}
