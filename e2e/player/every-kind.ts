/*
 * Builds one page that puts nearly the same set of elements into each kind of container, for tests
 * that compare how they behave. A dropdown in each set writes the chosen region to a store that
 * the whole page shares, and labels, buttons and conditions read it from there. So a choice made
 * in one container concerns the followers in all of them. The place table is filled at launch, and
 * the second dropdown draws on it.
 */
import type { EnvironmentSettings } from '../../peers/site.ts';
import { page, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

/**
 * The options, the stored places and the conditional labels are all derived from these names, so
 * another region needs no further change here.
 */
export const REGIONS = ['North', 'South'];
/**
 * This is source text for the expressions of the project, not a call made here. It is pasted in
 * front of ".pipe(...)", so it has to remain one expression that yields an observable.
 */
const region = "accessStoreService.getData('region')";

/** Questions in these belong to the form around. */
export const ASKING_CONTAINERS = ['Form', 'GridContainer', 'GroupContainer', 'Collection'];
/**
 * Eight kinds, of which six also stand inside the others. Form and Collection are left out there.
 */
export const CONTAINERS = [
  ...ASKING_CONTAINERS,
  'OverlayContainer',
  'CollectionContainer',
  'ListBasic',
  'Button',
];
/**
 * What some kinds need besides their elements. The Collection starts with one empty row, so that
 * its elements are there without a press on a button.
 */
const VALUES: Record<string, object> = {
  Collection: { key: 'rows', defaultValue: '[{}]' },
  ListBasic: { database: 'place', height: '' },
};
/** Stand in every container, too. */
const INNER_CONTAINERS = CONTAINERS.filter((kind) => !['Form', 'Collection'].includes(kind));
/** Begin the texts of what follows the region, in every container. */
export const FOLLOWERS = [
  ...['Label', 'Button', 'SubmitButton', ...INNER_CONTAINERS.map((kind) => `${kind} inside`)].map(
    (name) => `${name} of`,
  ),
  'seen in',
  'asked in',
];

/**
 * For "Label" and the region North the text becomes "Label of North". The name is pasted between
 * single quotes, so it must not contain one.
 */
const nameRegion = (name: string) => ({
  evalText: `${region}.pipe(rxjsOperators.map((region) => '${name} of ' + region))`,
});
/**
 * The given values come last and can replace the key or the label.
 */
const ask = (kind: string, key: string, values: object = {}) =>
  piece(kind, { key, label: key, ...values });

/** One element of each kind, and more of those that follow the chosen region. */
const createElements = (container: string, ownKinds: string[]): Piece[] => [
  ask('DropdownQuestion', `${container}-region`, {
    transferValueDynamically: true,
    valueChange: "(updateStoreService.setData('region', __value__), __value__)",
    options: REGIONS.map((value) => piece('DDStaticOption', { display: value, value })),
  }),
  ask('DropdownQuestion', `${container}-place`, {
    parent: `${container}-region`,
    parentRefField: 'region',
    filtered: true,
    databaseOptions: piece('DDDatabaseConfig', {
      database: 'place',
      labelField: 'name',
      valueFieldType: 'LocalKey',
    }),
  }),
  ask('DropdownQuestion', `${container}-several`, {
    multiple: true,
    options: REGIONS.map((value) => piece('DDStaticOption', { display: value, value })),
  }),
  ...['Label', 'Button', 'SubmitButton'].map((kind) => piece(kind, nameRegion(kind))),
  ...INNER_CONTAINERS.map((kind) =>
    piece(kind, { ...VALUES[kind], elements: [piece('Label', nameRegion(`${kind} inside`))] }),
  ),
  ...REGIONS.flatMap((name) => [
    piece('Label', {
      text: `seen in ${name}`,
      dynamicCondition: `${region}.pipe(rxjsOperators.map((name) => name === '${name}'))`,
    }),
    piece('Label', {
      text: `asked in ${name}`,
      dynamicCondition: `accessStoreService.getData('region', 'static') === '${name}'`,
      checkConditionOnlyOnce: false,
    }),
  ]),
  ...[
    'TextboxQuestion',
    'LabelAndTextQuestion',
    'BarcodeQuestion',
    'DatePickerQuestion',
    'TimePickerQuestion',
    'MediaQuestion',
  ].map((kind) => ask(kind, `${container}-${kind}`)),
  piece('Picture', { type: 'path', path: 'logo.svg' }),
  ...['Video', 'SynchroEmbedded', 'ConfigManagerMulti', 'ConfigManagerSingle', ...ownKinds].map(
    (kind) => piece(kind),
  ),
];

/** All elements are in view at once. */
const css = `
  app-element:not(:has(app-element app-element)) {
    display: inline-block; width: 100px; height: 40px; overflow: hidden; vertical-align: top;
  }
  .app-entry > div { display: inline; }`;
const fields = ['name', 'region'].map((name) => ({ name, type: 'TEXT' }));
/**
 * One place for each region, "Place in North" with the region "North", so a filter by region
 * leaves a single option.
 */
const places = REGIONS.map((name) => ({ name: `Place in ${name}`, region: name }));
const settings = {
  globalCss: { web: css, android: css, ios: css },
  databaseManager: piece('DatabaseManager', {
    migrations: { 1: { id: '1', type: 'createTable', tableName: 'place', fields } },
  }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      piece('ExecuteExpression', {
        expression: `updateStoreService.updateDocuments('place', ${JSON.stringify(places)})`,
      }),
    ],
  }),
};

/** Serves a page with every kind of element in every kind of container, each named by its id. */
export function serveEveryKind(
  build: 'web' | 'phone',
  environment?: EnvironmentSettings,
): Promise<TestProject> {
  // The Table is added for the web build only.
  const ownKinds = build === 'web' ? ['Table'] : [];
  // The kind is also the id of the container and the start of the keys in it, as in
  // "GroupContainer-region". That keeps the questions apart, although all containers share one
  // form around them.
  const elements = CONTAINERS.map((kind) =>
    piece(kind, { ...VALUES[kind], id: kind, elements: createElements(kind, ownKinds) }),
  );
  return serveProject([page('home', [piece('Form', { elements })])], settings, environment);
}
