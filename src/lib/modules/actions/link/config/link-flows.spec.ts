/*
 * Checks what describeFlows says of a link, given two flows that both lead from 'list' to 'form'.
 * The page on screen and the flows live in static fields of StaticConfig, so they are set again
 * before each test.
 */
import { BehaviorSubject } from 'rxjs';
import type { Link } from '#lib/actions/link/link.action';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import { useConfiguration } from '#lib/config-management/online/tree/testing/test-configuration';
import { describeFlows } from './link-flows';

beforeEach(() => {
  useConfiguration([]);
  // The cast is enough because describeFlows reads only currentRoute from this state.
  StaticConfig.currentState = new BehaviorSubject({ currentRoute: 'list' } as CurrentState);
  // An empty condition lets a flow write for any link, while 'copy' demands that very actionRef.
  const flow = (name: string, actionRefCondition: string) => ({
    name,
    pageGroups: [
      { type: 'write', routes: ['list'], actionRefCondition },
      { type: 'read', routes: ['form'] },
    ],
  });
  Object.assign(StaticConfig.globalConfigRaw.object, {
    transitionManager: { object: { flows: [flow('chosen', ''), flow('copied', 'copy')] } },
  });
});

// The first pattern ends right after « chosen », so it fails if 'copied' is listed, too.
it.each([
  { name: 'a row', link: { route: 'form' }, around: 'PressAction', says: /flux : « chosen »$/ },
  {
    name: 'a reference',
    link: { route: 'form', actionRef: 'copy' },
    around: 'ActionList',
    says: /« chosen », « copied »$/,
  },
  {
    name: 'a row that nothing takes along',
    link: { route: 'map' },
    around: 'PressAction',
    says: /^Aucun flux ne va de « list » à « map »/,
  },
])('says of $name which flow takes it along', ({ link, around, says }) => {
  expect(describeFlows(link as Link, { pieceName: around })).toMatch(says);
});

it('says nothing of a button that only opens a page', () => {
  expect(describeFlows({ route: 'map' } as Link, { pieceName: 'ActionList' })).toBeUndefined();
});
