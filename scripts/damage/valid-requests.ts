/*
 * Holds requests in working form, as plain data that request-run damages and sends. Small builders
 * set the method and the shape, and shared samples fill many of the bodies, so that requests which
 * create, update and delete the same thing agree on its id. Names in braces, such as
 * {accessToken}, are placeholders that request-run fills just before sending, since their values
 * exist only once a server runs.
 */
import { pools } from '../../peers/identity/pools.ts';

/** A request that the servers carry out. Its parts are damaged one at a time. */
export interface ValidRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  url: string;
  /**
   * Laid over the headers that damageRequest sets, so an entry here wins over its authorization or
   * content type.
   */
  headers?: Record<string, string>;
  body?: object;
  /** Sends the body as a form does. */
  isForm?: boolean;
}

/**
 * Has to name a project that the servers can load, since the check at the end of each round loads
 * it.
 */
export const CODE = 'maintenance01';

/**
 * Sits in both samples below. Each request is copied through JSON by fill before it is damaged, so
 * damage to one can't reach another.
 */
const page = { class: 'PageBasic', object: { route: 'new', elements: [] } };
const impactedConfig = { pages: [page], deletedRoutes: ['help'], css: { 'a-class': {} } };
const configuration = { globalConfig: { class: 'ProjectGlobalConfig', object: {} }, pages: [page] };
/**
 * Wraps each name as a text with the name itself as content: texts('code', 'name') gives { code: {
 * S: 'code' }, name: { S: 'name' } }. The request that creates a project thus sends the code
 * "code", and /v2/project/code/config addresses the same one.
 */
const texts = (...names: string[]) => Object.fromEntries(names.map((name) => [name, { S: name }]));
/**
 * Updated as it stands. The request that creates a tag puts another id and technicalName over
 * these, and the one that deletes names that new id, so DEV is left out of both.
 */
const tag = {
  id: 'DEV',
  displayName: 'Test',
  technicalName: 'DEV',
  codeVersionId: 'carried',
  databaseInstanceName: 'DEV',
  configCommitId: 'dev',
  globalValues: [{ key: '%%company%%', value: 'Test' }],
};
/**
 * Created, updated and deleted under this one id.
 */
const redirection = {
  id: 'redirection-1',
  simulatedProjectName: 'Old rounds',
  startVersion: 1,
  endVersion: 3,
  simulatedProjectCode: 'rounds',
  simulatedProjectTagName: 'PROD',
  redirectToTagId: 'PROD',
  redirectToTagName: 'PROD',
};
/**
 * Sent as JSON and as a form. In the form the empty photos go as a file with the text [] and the
 * customer as the text 1.
 */
const visit = { work: 'Filter', planned: '08:00', customer: 1, checks: ['Door'], photos: [] };
/**
 * Stands in the migration and in the table of the same request, so the two agree on the column.
 */
const field = { name: 'work', type: 'TEXT' };
const migration = { id: '30000101-000000', type: 'createTable', tableName: 'new', fields: [field] };

const get = (url: string): ValidRequest => ({ method: 'GET', url });
const post = (url: string, body: object): ValidRequest => ({ method: 'POST', url, body });
const put = (url: string, body: object): ValidRequest => ({ method: 'PUT', url, body });
const remove = (url: string, body?: object): ValidRequest => ({ method: 'DELETE', url, body });
/**
 * The operations share one address, and the end of x-amz-target tells them apart; beginSignIn
 * finds its request by that ending. The body is spread after ClientId, so an operation can bring
 * its own.
 */
const askIdentity = (operation: string, body: object): ValidRequest => ({
  ...post('/identity', { ClientId: pools.users.clientId, ...body }),
  headers: {
    'content-type': 'application/x-amz-json-1.1',
    'x-amz-target': `AWSCognitoIdentityProviderService.${operation}`,
  },
});

/**
 * The order hardly matters, as each round shuffles a copy, and a delete may well come before its
 * create. But of the two InitiateAuth requests the one with USER_SRP_AUTH has to stay first, since
 * beginSignIn takes the first it finds and reads a challenge from the answer. A new entry
 * lengthens each round: with 67 instead of 66, the 1800 requests asked for by default take 27
 * rounds instead of 28.
 */
export const validRequests: ValidRequest[] = [
  get(`/config/${CODE}/get-config-info-prod/PROD?appVersion=1`),
  get(`/config/${CODE}/get-config-info-config/dev`),
  get(`/config/${CODE}/get-config-info-live/1234`),
  get(`/config/${CODE}/get-config-by-commit/0123`),
  get(`/config/${CODE}/get-js-code-version/PROD?appVersion=1`),
  get(`/config/${CODE}/get-config-live/1234?lastLiveId=1`),
  get(`/config/${CODE}/get-config-live/1234/full`),
  post(`/config/${CODE}/save-config-live/1234`, { impactedConfig }),
  post(`/config/${CODE}/save-config-live/1234/full`, configuration),
  post(`/config/${CODE}/save-config/dev`, {
    commits: [{ id: 'edit-1', impactedConfig, message: 'an edit' }],
    groupNote: 'a note',
  }),
  get('/js-code-version/package/carried'),
  get('/js-code-version/get-all'),
  remove('/js-code-version/delete/test-1'),
  remove('/js-code-version/delete/all-test-versions'),
  get(`/asset/${CODE}/get-all`),
  get(`/asset/${CODE}/get-one/round.png`),
  get(`/asset/${CODE}/get-zip-url/dev`),
  get(`/asset/${CODE}/archive?names=round.png,other.png`),
  post(`/asset/${CODE}/create`, { id: 'new', file: 'AAAA', contentType: 'a/b', extension: 'png' }),
  remove(`/asset/${CODE}/delete/new.png`),
  get(`/dev/v2/project/${CODE}/config`),
  put('/dev/utils/copy-s3-file', { sourceKey: `${CODE}/a.png`, destinationKey: `${CODE}/b.png` }),
  post('/log/save-from-device', { logs: [{ type: 'Configuration', message: 'a line' }] }),
  get('/emulator/iframe/index.html'),
  post(`/test/${CODE}/launch`, { tests: { scenarios: [{}] }, coreCommitId: 'a' }),
  get(`/test/${CODE}/get-build-data/1`),
  get(`/test/${CODE}/build-log/1`),
  get(`/tag/${CODE}/get-all`),
  post(`/tag/${CODE}/create`, { ...tag, id: 'new', technicalName: 'NEW' }),
  put(`/tag/${CODE}/update`, tag),
  remove(`/tag/${CODE}/delete/new`),
  get(`/redirection/${CODE}/get-all`),
  post(`/redirection/${CODE}/create`, redirection),
  put(`/redirection/${CODE}/update`, redirection),
  remove(`/redirection/${CODE}/delete/redirection-1`),
  get('/project/get-all'),
  post('/v2/project/create', { Item: texts('code', 'name', 'description', 'codeVersion') }),
  put(`/v2/project/${CODE}/config`, { config: configuration, versionName: 'a', branchName: 'dev' }),
  put('/v2/project/code/config', { configRaw: configuration }),
  get(`/v2/project/${CODE}/config/list?type=MANUAL`),
  remove(`/v2/project/${CODE}/config`, { configId: 'a' }),
  put(`/v2/project/${CODE}/changepointer`, { configId: 'a' }),
  put(`/v2/project/${CODE}/tag/set-config`, { configId: 'a', tagId: 'DEV' }),
  get(`/git/${CODE}/get-all-branches`),
  get(`/git/${CODE}/get-last-commits/dev`),
  post(`/git/${CODE}/create-branch/new`, {}),
  post(`/git/${CODE}/add-tag`, { branchName: 'dev', tagName: 'v1' }),
  remove(`/v2/project/${CODE}/config-git?option=DELETETAG&tag=v1`),
  post(`/back/${CODE}/create-or-update`, {
    migrations: [migration],
    tables: [{ name: 'new', fields: [field] }],
  }),
  get(`/back-end/${CODE}/`),
  get(`/back-end/${CODE}/visit?search=filter&work=oven`),
  get(`/back-end/${CODE}/visit/documents?global_update=true&local_document_update=1`),
  get(`/back-end/${CODE}/media-files/a.png`),
  post(`/back-end/${CODE}/visit`, visit),
  put(`/back-end/${CODE}/visit/1`, visit),
  { ...post(`/back-end/${CODE}/visit`, { ...visit, xxx_id: 7 }), isForm: true },
  { ...post(`/back-end/${CODE}/visit/1`, visit), isForm: true },
  get('/identity/cup'),
  post('/identity/cup', {}),
  askIdentity('InitiateAuth', {
    AuthFlow: 'USER_SRP_AUTH',
    AuthParameters: { USERNAME: 'lea', SRP_A: 'abcdef0123456789' },
  }),
  askIdentity('InitiateAuth', {
    AuthFlow: 'REFRESH_TOKEN_AUTH',
    AuthParameters: { REFRESH_TOKEN: 'a' },
  }),
  askIdentity('RespondToAuthChallenge', {
    ChallengeName: 'PASSWORD_VERIFIER',
    ChallengeResponses: {
      USERNAME: 'lea',
      PASSWORD_CLAIM_SECRET_BLOCK: '{secretBlock}',
      TIMESTAMP: 'Sat Jan 2 07:00:00 UTC 2027',
      PASSWORD_CLAIM_SIGNATURE: 'AAAA',
    },
  }),
  askIdentity('RespondToAuthChallenge', {
    ChallengeName: 'NEW_PASSWORD_REQUIRED',
    Session: 'a',
    ChallengeResponses: { USERNAME: 'noah', NEW_PASSWORD: 'Chosen-1!' },
  }),
  askIdentity('ForgotPassword', { Username: 'lea' }),
  askIdentity('ConfirmForgotPassword', {
    Username: 'lea',
    ConfirmationCode: 'ABCDEFGH1234',
    Password: 'Chosen-1!',
  }),
  askIdentity('ChangePassword', {
    AccessToken: '{accessToken}',
    PreviousPassword: 'Workshop-1',
    ProposedPassword: 'Chosen-1!',
  }),
];
