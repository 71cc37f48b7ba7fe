/*
 * Checks how ProjectGlobalConfig fills in missing settings, writes itself out and comes back
 * through the decoder. A small ActionList is registered among StaticDecoder's helper kinds while
 * the tests run, so that the decoder can resolve that class name in stored data. The list of kinds
 * is static, so it is set before the first test and emptied after the last.
 */
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigPieceProperty, DefinitionExtends } from '#lib/shared/decorators/decorators';
import { ProjectGlobalConfig } from './project-global-config';

@DefinitionExtends('ConfigPiece')
class ActionList extends ConfigPiece {
  @ConfigPieceProperty('multi', null) actions!: ConfigPiece[];

  /**
   * ProjectGlobalConfig compares this text with 'ActionList' and swaps a list that answers
   * anything else for an empty one, so the round trip below depends on it.
   */
  override get className(): string {
    return 'ActionList';
  }
}

beforeAll(() => {
  StaticDecoder.configHelperDeclarations = [
    { name: 'ActionList', className: 'ActionList', definition: ActionList },
  ];
});

afterAll(() => {
  StaticDecoder.configHelperDeclarations = [];
});

describe('ProjectGlobalConfig', () => {
  it('stores every setting, in a fixed order', () => {
    const globalConfig = new ProjectGlobalConfig({});
    globalConfig.actionList.id = 'ActionList-1';
    // Comparing text rather than objects makes the order of the keys count. The two S3 settings
    // are absent because getAttributes leaves them out while they are empty.
    expect(JSON.stringify(globalConfig.getAttributes())).toBe(
      '{"class":"ProjectGlobalConfig","object":{"launchPage":"login","launchPageEvalute":false,' +
        '"loginTest":true,"loginPage":"error","useCustomLoginTest":true,"loginTestUsername":"",' +
        '"loginTestPassword":"","transparentStatusBar":false,"globalVariables":[],' +
        '"enableLogsReception":true,"databaseManager":{"class":"DatabaseManager","object":' +
        '{"tables":{},"migrations":{},"awsDatabaseName":"TAVLOAPPnull"}},' +
        '"transitionManager":{"class":"TransitionManager","object":{"flows":[]}},' +
        '"apiHeader":{"class":"ApiHeader","object":{"headers":[],"authenticationKey":""}},' +
        '"cognitoIdentity":{"class":"CognitoIdentity","object":{"userPoolId":"","clientId":"",' +
        '"paranoia":0,"identityPool":"","apiURL":"","region":""}},' +
        '"actionList":{"class":"ActionList","object":{"id":"ActionList-1"}},' +
        '"globalCss":{"web":"","android":"","ios":""},"apiBaseUrl":"","apiBaseUrlEvaluate":false}}',
    );
  });

  it('takes a default only for what counts as missing', () => {
    // Two rules meet here: launchPage and apiBaseUrlEvaluate go through ||, so '' and null give
    // way to the defaults, while loginTest and launchPageEvalute yield only to undefined and stay
    // as stored. An array has no className, so it is replaced by an empty list.
    const stored = {
      launchPage: '',
      loginTest: '',
      launchPageEvalute: null,
      apiBaseUrlEvaluate: null,
      actionList: [],
      bucketNameS3: 'bucket',
    };
    const globalConfig = new ProjectGlobalConfig(stored);
    expect(globalConfig).toMatchObject({
      launchPage: 'login',
      loginTest: '',
      launchPageEvalute: null,
      apiBaseUrlEvaluate: false,
      actionList: { pieceName: 'ActionList', actions: [] },
    });
    globalConfig.actionList.id = 'ActionList-1';
    expect(globalConfig.getAttributes().object.bucketNameS3).toBe('bucket');
  });

  it('keeps its action list through storing and decoding', () => {
    // One list nested in another shows that child pieces survive the round trip too.
    const action = { class: 'ActionList', object: { id: 'inner' } };
    const actionList = { class: 'ActionList', object: { actions: [action], id: 'outer' } };
    const globalConfig = StaticDecoder.configDecodeRec<ProjectGlobalConfig>(
      { class: 'ProjectGlobalConfig', object: { actionList } },
      false,
    );
    expect(AttributeManager.getStorableObject(globalConfig.actionList)).toEqual(actionList);
  });
});
