/*
 * Renames a route through the service and counts the uses of the old and the new one before and
 * after.
 */
import { TestBed } from '@angular/core/testing';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { forgetCommits, startDesigner } from '#lib/config-management/online/testing/designer';
import { findPageUses } from '#lib/config-management/online/tree/find-uses';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';

useTestPlatform();

it('lets all that named a page name it by its new route, and nothing else', async () => {
  registerTestKinds();
  // The third piece holds two near misses: a route that merely begins with 'form', and a text
  // equal to it. Neither may change.
  const elements = [
    storedPiece('Panel', 'link', { route: 'form' }),
    storedPiece('Panel', 'back', { restricPages: ['home', 'form'] }),
    storedPiece('Panel', 'other', { route: 'former', text: 'form' }),
  ];
  useConfiguration([storedPage('home', { elements }), storedPage('visit')]);
  Object.assign(StaticConfig.globalConfigRaw.object, {
    launchPage: 'form',
    transitionManager: {
      class: 'TransitionManager',
      object: { flows: [{ name: 'chosen', pageGroups: [{ type: 'read', routes: ['form'] }] }] },
    },
  });
  // The configuration is fetched anew on each call, so the second count sees the result of the
  // rename.
  const uses = () =>
    ['form', 'visit'].map((route) => findPageUses(StaticConfig.getWholeConfig(), route).length);
  const designer = startDesigner();
  // The four are the route of 'link', one entry in restricPages of 'back', the launch page and the
  // routes of the flow.
  expect(uses()).toEqual([4, 0]);
  TestBed.inject(OnlineConfigManagerService).renamePageUses('form', 'visit');
  expect(uses()).toEqual([0, 4]);
  expect(StaticConfig.getWholeConfig().pages[0].object.elements?.[2]).toMatchObject(elements[2]);
  await forgetCommits(designer.pending);
});
