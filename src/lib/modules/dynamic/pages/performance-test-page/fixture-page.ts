import type { StoredPage, StoredPiece } from '#lib/documents/config-document';

/** The places that the menu leads to; their names are also their translation keys and icons. */
const MENU = ['rounds', 'sites', 'equipment', 'parts', 'reports', 'messages', 'team', 'settings'];

/** A heavy page as projects make them: a long menu of buttons that each hold a grid of two pictures and a text. */
export const FIXTURE_PAGE: StoredPage = {
  class: 'PageScrollView',
  object: {
    id: 'PageScrollView-fixture',
    pageType: 'PageScrollView',
    component: 'PageScrollViewComponent',
    route: 'performance-fixture',
    style: 'fixture-page',
    loginProtected: true,
    backgroundImage: piece('Picture', 'background', {}),
    elements: [
      piece('GridContainer', 'header', {
        order: 0,
        style: 'fixture-header',
        elements: [label('header', { col: '0', row: '0' })],
      }),
      label('title', { order: 1, style: 'fixture-title' }),
      piece('Button', 'cancel', {
        order: 1.1,
        text: 'Cancel',
        evalText: '',
        style: 'fixture-cancel',
        tapStyle: 'fixture-cancel-tap',
        textAlignment: 'center',
        actionList: linkTo('cancel', 'home'),
      }),
      // Each place twice, ids included, since pages get copied that way.
      ...[...MENU, ...MENU].map((place, index) => menuButton(place, index + 2)),
    ],
  },
};

function menuButton(place: string, order: number): StoredPiece {
  return piece('Button', place, {
    order,
    evalText: '',
    style: 'fixture-menu',
    textAlignment: 'center',
    actionList: linkTo(place, place),
    elements: [
      piece('GridContainer', place, {
        columns: '*,4*,*',
        width: '100%',
        height: '50',
        elements: [
          piece('Picture', `${place}-arrow`, { asset: 'arrow.png', col: '2', row: '0' }),
          piece('Picture', `${place}-icon`, { asset: `${place}.png`, col: '0', row: '0' }),
          label(place, { col: '1', row: '0' }),
        ],
      }),
    ],
  });
}

function linkTo(name: string, route: string): StoredPiece {
  return piece('ActionList', name, { actions: [piece('Link', name, { route })] });
}

function label(name: string, object: object): StoredPiece {
  return piece('Label', name, { text: `fixture.${name}`, evalText: '', ...object });
}

function piece(kind: string, name: string, object: object): StoredPiece {
  return { class: kind, object: { id: `${kind}-${name}`, ...object } };
}
