/*
 * Times how long a generated configuration takes to decode and then to pass the consistency
 * checks. measureModel fills the decoder's static tables, puts a configuration into StaticConfig,
 * and only then starts the clock. Both steps have to come first, since decoding looks each kind up
 * in those tables and the checks read the loaded state. Tables and configuration are shared static
 * state, and they stay replaced after a run.
 */
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { ExecutionCondition } from '#lib/actions/helpers/execution-condition/execution-condition.definition';
import { Link } from '#lib/actions/link/link.action';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import type { PieceClass } from '#lib/config-management/model/registries/registry-entry';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  findDuplicateIds,
  findDuplicateRoutes,
  findOriginInconsistencies,
  findSyncConfigErrors,
} from '#lib/config-management/online/tree/consistency-checks';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import { PageBasic } from '#lib/dynamic/pages/page-basic/page-basic.definition';
import { Button } from '#lib/elements/button/button.definition';
import { LabelDefinition } from '#lib/elements/label/label.definition';
import { SubText } from '#lib/elements/sub-text/sub-text.definition';
import { StaticDecoder } from './static-decoder';

/**
 * Even positions hold labels and odd ones buttons, so 25 gives 13 labels and 12 buttons. With
 * their nested pieces and the page itself that makes 13 * 2 + 12 * 4 + 1 = 75 pieces a page.
 */
const ELEMENTS_PER_PAGE = 25;

/** How long a configuration of the given number of pages takes, in milliseconds. */
export interface ModelTimes {
  pages: number;
  elements: number;
  decoding: number;
  checking: number;
}

export function measureModel(pageCount: number): ModelTimes {
  registerKinds();
  const { configRaw } = useConfiguration(pageCount);
  // Properties are evaluated in order, so decoding is timed before the checks. The name maps of
  // the tables exist by then: making ProjectGlobalConfig in useConfiguration has already searched
  // all four.
  return {
    pages: pageCount,
    elements: pageCount * ELEMENTS_PER_PAGE,
    decoding: measure(() => StaticDecoder.configDecodeRec(configRaw.pages, true)),
    checking: measure(checkConsistency),
  };
}

/** The checks before every save of the designer. They fail here when they find a fault. */
function checkConsistency(): void {
  const pieces = collectPieces(ConfigBrowserService.inheritPerimeter());
  const faults = [
    findDuplicateIds(pieces),
    findDuplicateRoutes(StaticConfig.pagesRow),
    findSyncConfigErrors(pieces),
    findOriginInconsistencies(pieces),
  ];
  // A single fault from one of the four checks stops the run, so no time is reported for a faulty
  // configuration.
  if (faults.flat().length > 0) {
    throw new Error('The benchmark needs a consistent configuration');
  }
}

function measure(work: () => void): number {
  const begin = performance.now();
  work();
  return performance.now() - begin;
}

function registerKinds(): void {
  // The class name is read from an instance made with no values, since it belongs to the instance
  // and not to the class.
  const entry = <Definition extends PieceClass>(name: string, definition: Definition) => ({
    name,
    className: new definition({}).className,
    definition,
    component: Object,
  });
  // Follows the spread of the entry in both rows below, so that it replaces the plain Object
  // there.
  const component = new KindComponent(() => Promise.resolve(Object));
  StaticDecoder.elementDeclarations = [
    { ...entry('Button', Button), component, elementType: 'block', elementCategory: 'basic' },
    {
      ...entry('Label', LabelDefinition),
      component,
      elementType: 'block',
      elementCategory: 'basic',
    },
  ];
  StaticDecoder.actionDeclarations = [{ name: 'Link', className: 'Link', action: Link }];
  StaticDecoder.configHelperDeclarations = [
    entry('ActionList', ActionList),
    entry('ExecutionCondition', ExecutionCondition),
    entry('SubText', SubText),
  ];
  StaticDecoder.pagesDeclarations = [entry('PageBasic', PageBasic)];
}

/** Loads pages of labels and buttons; the piece ids count up. */
function useConfiguration(pageCount: number) {
  // One counter for all pages keeps the ids unique. Nested pieces are made before the one that
  // holds them: the first label is Label-1 and its sub-text SubText-0, and the first page ends
  // with PageBasic-74.
  let pieceCount = 0;
  const piece = (name: string, values: object): StoredPiece => ({
    class: name,
    object: { ...values, id: `${name}-${pieceCount++}` },
  });
  // The marker gives the decoder something to replace in each label: label.%%name%%.0 becomes
  // label.home.0.
  const createLabel = (order: number): StoredPiece =>
    piece('Label', {
      text: `label.%%name%%.${order}`,
      style: 'title wide',
      subTexts: [piece('SubText', { text: 'label.sub' })],
      order,
    });
  const createButton = (order: number): StoredPiece => {
    const executionConditions = [piece('ExecutionCondition', { type: 'formValid' })];
    // Each button leads to page-0, which exists as soon as there is one page.
    const actions = [piece('Link', { route: 'page-0', executionConditions })];
    return piece('Button', { text: 'go', actionList: piece('ActionList', { actions }), order });
  };
  const createPage = (route: string): StoredPage => {
    const elements = Array.from({ length: ELEMENTS_PER_PAGE }, (_, order) =>
      order % 2 === 0 ? createLabel(order) : createButton(order),
    );
    return piece('PageBasic', { route, elements }) as StoredPage;
  };

  const configVersion = StaticConfig.getBaseConfigEmpty();
  configVersion.configRaw.pages = Array.from({ length: pageCount }, (_, index) =>
    createPage(`page-${index}`),
  );
  StaticConfig.config = {
    ...StaticConfig.getBaseEmpty(),
    // As it comes from the server: texts and records of its own.
    configVersion: JSON.parse(JSON.stringify(configVersion)) as typeof configVersion,
    globalConfigEdited: StaticDecoder.createClass('ProjectGlobalConfig', {
      globalVariables: [{ type: 'static', searchValue: '%%name%%', replaceValue: 'home' }],
    }),
  };
  // Hands back what StaticConfig holds, the parsed copy, and not the object built above.
  return StaticConfig.config.configVersion as typeof configVersion;
}
