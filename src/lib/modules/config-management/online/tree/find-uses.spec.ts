/*
 * Builds two pages and global settings that refer to the page form and the table visit in
 * different ways, then checks the words in which each use is named. A piece appears as its id with
 * the route of its page in brackets.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Asset } from '#lib/documents/config-document';
import { findAssetUses, findPageUses, findTableUses, listUses } from './find-uses';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from './testing/test-configuration';

beforeEach(() => {
  registerTestKinds();
  const elements = [
    storedPiece('Panel', 'link', { route: 'form' }),
    storedPiece('Panel', 'back', { restricPages: ['home', 'form'] }),
    storedPiece('Panel', 'list', { database: 'visit' }),
    storedPiece('Panel', 'both', {
      multipleTable: [{ databaseNme: 'site' }, { databaseNme: 'visit' }],
    }),
  ];
  useConfiguration([storedPage('home', { elements }), storedPage('form')]);
  Object.assign(StaticConfig.globalConfigRaw.object, {
    launchPage: 'form',
    transitionManager: {
      class: 'TransitionManager',
      object: { flows: [{ name: 'chosen', pageGroups: [{ type: 'read', routes: ['form'] }] }] },
    },
  });
});

it('names all that leads to a page, but not the page itself', () => {
  // Settings come first, then flows, then pieces in tree order. The page form has this route
  // itself but is left out, since a page's own route is no use of it.
  expect(findPageUses(StaticConfig.getWholeConfig(), 'form')).toEqual([
    '« Launch page »',
    'le flux « chosen »',
    'link (home)',
    'back (home)',
  ]);
  expect(findPageUses(StaticConfig.getWholeConfig(), 'nowhere')).toEqual([]);
});

it('names what reads a table', () => {
  expect(findTableUses(StaticConfig.getWholeConfig(), 'visit')).toEqual([
    'list (home)',
    'both (home)',
  ]);
});

it('names the pictures that show an asset', () => {
  const configuration = StaticConfig.getWholeConfig();
  configuration.assets = [{ assetName: '57.png', name: 'logo' }] as Asset[];
  // An expression is matched by the asset's name, so evaluated counts through logo although it
  // never mentions 57.png; roof belongs to neither.
  configuration.pages[0].object.elements = [
    storedPiece('Panel', 'fixed', { asset: '57.png' }),
    storedPiece('Panel', 'evaluated', { evalAsset: '"logo"' }),
    storedPiece('Panel', 'other', { asset: '58.png', evalAsset: '"roof"' }),
  ];
  expect(findAssetUses(configuration, '57.png')).toEqual(['fixed (home)', 'evaluated (home)']);
});

it('counts the uses that would fill the screen', () => {
  // Of eight uses six are named, which leaves two to count.
  expect(listUses([...'abcdefgh'])).toBe('a, b, c, d, e, f, 2 autres');
});
