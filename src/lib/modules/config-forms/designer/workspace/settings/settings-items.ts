/*
 * Describes the settings form as data: each panel is a constant whose items name a property of
 * `ProjectGlobalConfig` and the way it is edited. `settingsItems` joins the panels into rows of
 * columns, where `[[a], [b]]` puts two panels side by side and `[[a]]` gives one the full row.
 * Nested objects go through `inner`, whose items name properties of that object and not of the
 * settings. Conditions such as `shownWhen` are functions of the record being edited.
 */
import {
  choice,
  code,
  css,
  inner,
  itemsOf,
  line,
  note,
  number,
  panel,
  piece,
  records,
  secret,
  slot,
  text,
  tick,
} from '#lib/config-forms/designer/form/form-definition';
import type { PanelDefinition } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import type { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import type { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import type { ApiHeaderEntry, GlobalVariable, PlatformTexts } from '#lib/documents/config-document';
import { DatabaseManagerFormComponent } from './database/database-manager-form.component';
import { flowItems } from '#lib/config-forms/designer/workspace/flows/flow-items';

type Settings = ProjectGlobalConfig;

const EVALUATE = "Evaluer l'expression";
/** Nothing here follows an origin. */
const own = { isOwn: true };

const generalPanel: PanelDefinition<Settings> = panel('Général', [
  line(code('launchPage', 'Launch page', own), tick('launchPageEvalute', EVALUATE, own)),
  code('apiBaseUrl', "Url d'API de base (commune)", own),
  tick('apiBaseUrlEvaluate', EVALUATE, own),
  line(
    text('bucketNameS3', 'Nom du bucket S3', {
      isOwn: true,
      help: 'Permet de choisir le nom du bucket S3 dans lequel stocker les medias (photo et vidéo) uploadé',
    }),
    text('pathFileS3', 'Chemin du fichier S3', {
      isOwn: true,
      help: "Permet de choisir l'emplacement du fichier dans le bucket dans lequel stocker les medias (photo et vidéo) uploadé",
    }),
  ),
  note('NE FONCTIONNE PAS POUR LE MOMENT'),
  tick('enableLogsReception', 'Enable log reception', own),
]);

/**
 * Accepts '%%name%%' and refuses 'name' or '%%name'. Nothing is required between the marks, so
 * '%%%%' passes as well.
 */
const isVariable = (name: string) => /^%%.*%%$/.test(name);

const variablesPanel: PanelDefinition<Settings> = panel('Variables globales', [
  records('globalVariables', {
    addText: 'Ajouter une variable',
    // A function, so that each added variable is an object of its own. It starts as 'onTag', which
    // keeps the value field hidden until the type becomes 'static'.
    createRecord: (): GlobalVariable => ({ type: 'onTag', searchValue: '', replaceValue: '' }),
    items: [
      line<GlobalVariable>(
        choice(
          'type',
          'Type',
          [
            ['Lire sur le tag', 'onTag'],
            ['Fixe', 'static'],
          ],
          own,
        ),
        code('searchValue', 'clé recherchée', own),
        text('replaceValue', 'valeur', {
          isOwn: true,
          // Only a fixed variable has a value to type; one that is read from the tag is described
          // by its search key alone.
          shownWhen: ({ type }) => type === 'static',
        }),
      ),
      note<GlobalVariable>(
        ({ searchValue }) =>
          searchValue && !isVariable(searchValue) ? 'Format attendu : %%xxxxx%%' : undefined,
        { isWarning: true },
      ),
    ],
  }),
]);

/**
 * This and the next condition are opposites, so the security panel offers either the login
 * expression or the username and password, never both. A flag that was never set counts as the
 * password way.
 */
const usesExpression = ({ useCustomLoginTest }: Settings) => useCustomLoginTest;
const usesPassword = ({ useCustomLoginTest }: Settings) => !useCustomLoginTest;

/**
 * The tick at the top decides which fields follow. The login page stays visible either way,
 * because both ways use the same property for it.
 */
const securityPanel: PanelDefinition<Settings> = panel(
  'Sécurité',
  [
    tick('useCustomLoginTest', 'Utiliser une condition pour sécuriser les pages', own),
    code('loginPage', 'Login page', own),
    code('loginTest', 'Login test', { isOwn: true, shownWhen: usesExpression }),
    line(
      code('loginTestUsername', 'Username', { isOwn: true, shownWhen: usesPassword }),
      code('loginTestPassword', 'Mot de passe', { isOwn: true, shownWhen: usesPassword }),
    ),
  ],
  { isClosed: true },
);

const appearancePanel: PanelDefinition<Settings> = panel(
  'Apparence',
  [choice('transparentStatusBar', 'Barre de statut transparente', YES_OR_NO, own)],
  { isClosed: true },
);

/** An emptied field holds no number: the cloud sign-in is not set up then. */
function storeNumber(identity: CognitoIdentity): void {
  // The field may leave text behind, so the value is turned back into a number: '5' is stored as
  // 5. Emptiness has to be tested first, because `Number('')` is 0 and would look like a real
  // setting.
  const typed = String(identity.paranoia);
  identity.paranoia = typed === '' ? null : Number(typed);
}

/**
 * The names here are properties of `cognitoIdentity`. `paranoia` is the one that needs
 * `storeNumber` after each change; the others are stored as typed.
 */
const cognitoPanel: PanelDefinition<Settings> = panel(
  'Cognito',
  [
    inner(
      'cognitoIdentity',
      itemsOf<CognitoIdentity>([
        line(code('userPoolId', 'userPoolId', own), code('clientId', 'clientId', own)),
        line(
          number('paranoia', 'paranoia', { isOwn: true, afterChange: storeNumber }),
          code('identityPool', 'identityPool', own),
        ),
        line(code('apiURL', 'apiURL', own), code('region', 'region', own)),
      ]),
    ),
  ],
  { isClosed: true },
);

/**
 * Two items edit the same property `value`, with opposite conditions on `evaluate`, so one of them
 * is visible at a time: the hidden entry for a fixed value, the code field for an expression.
 */
const apiHeaderPanel: PanelDefinition<Settings> = panel(
  'API Header',
  [
    inner(
      'apiHeader',
      itemsOf<ApiHeader>([
        records('headers', {
          addText: 'Ajouter un header',
          // Starts with `evaluate` off, so a new header first shows the secret field and a
          // credential is not readable while it is typed.
          createRecord: (): ApiHeaderEntry => ({ key: '', value: '', evaluate: false }),
          items: [
            line<ApiHeaderEntry>(
              code('key', 'Key', own),
              // A fixed value may be a credential.
              secret('value', 'Value', { isOwn: true, shownWhen: ({ evaluate }) => !evaluate }),
              code('value', 'Value', { isOwn: true, shownWhen: ({ evaluate }) => evaluate }),
              tick('evaluate', 'Evaluate value ?', own),
            ),
          ],
        }),
        code('authenticationKey', 'Authentication Key', own),
      ]),
    ),
  ],
  { isClosed: true },
);

/**
 * Reuses the items of the flows workspace on `transitionManager`, so a change to `flowItems` also
 * changes this panel.
 */
const flowsPanel: PanelDefinition<Settings> = panel(
  'Transition manager',
  [inner('transitionManager', flowItems)],
  { isClosed: true },
);

/**
 * Each platform has its own text within `globalCss`.
 */
const cssPanel: PanelDefinition<Settings> = panel(
  'CSS global',
  [
    inner(
      'globalCss',
      itemsOf<PlatformTexts>([
        line(css('web', 'Web', own), css('android', 'Android', own), css('ios', 'IOS', own)),
      ]),
    ),
  ],
  { isClosed: true },
);

/** The settings of a whole project. */
export const settingsItems = itemsOf<Settings>([
  { item: 'columns', columns: [[generalPanel], [variablesPanel]] },
  { item: 'columns', columns: [[securityPanel], [appearancePanel]] },
  { item: 'columns', columns: [[cognitoPanel], [apiHeaderPanel]] },
  {
    item: 'columns',
    columns: [[panel('Base de données', [slot(DatabaseManagerFormComponent)], { isClosed: true })]],
  },
  { item: 'columns', columns: [[flowsPanel]] },
  { item: 'columns', columns: [[cssPanel]] },
  {
    item: 'columns',
    columns: [
      [
        panel('Actions', [piece('actionList', { kind: 'ActionList', title: 'Action List' })], {
          isClosed: true,
        }),
      ],
    ],
  },
]);
