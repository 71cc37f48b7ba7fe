/*
 * Draws random designer edits and runs them against a tab. `choose()` picks one kind from a
 * weighted table and binds it to a fresh token, but touches no tab yet. The function it returns
 * picks its targets when it runs, from the configuration which that tab holds then. An edit that
 * finds no fitting target gives up with an empty result instead of failing, so callers must expect
 * edits that did nothing. All choices draw on one shared `Random`, so an added or reordered draw
 * changes what follows.
 */
import type { DesignerProgram } from '#lib/config-management/online/testing/designer-program';
import type { StoredPiece } from '#lib/documents/config-document';
import type { Random } from '../random.ts';
import { allPieces } from './facts.ts';

/** An edit of a tab. Answers whether it was saved, or nothing when there was nothing to do. */
type Edit = (tab: DesignerProgram, token: string) => unknown;

/** Edits as designers make them, at random. Each writes a text of its own where it writes any. */
export class Edits {
  private readonly random: Random;
  /**
   * Raised once per `choose()`, so no two edits of one instance share a token. The closing x keeps
   * T1x from being found inside T12x, which matters because `EditHistory` looks for tokens with
   * `includes`.
   */
  private count = 0;
  /** How often each comes, and what it does. */
  private readonly kinds: Record<string, [share: number, edit: Edit]> = {
    'sets a value': [
      10,
      (tab, token) => {
        const piece = this.pickElement(tab);
        const name = this.random.pick(['text', 'text', 'title', 'colour']);
        return piece && tab.setValue(idOf(piece), name, token);
      },
    ],
    'adds an action': [
      1.5,
      (tab, token) => tab.find('Button-1') && tab.addAction('Button-1', token),
    ],
    'adds an element': [
      5,
      (tab) => tab.addElement(idOf(this.pickHolder(tab)), this.pickNeighbour(tab)),
    ],
    'moves an element': [
      4,
      (tab) => {
        const piece = this.pickElement(tab);
        const holder = this.pickHolder(tab);
        // The serialised piece holds its own id and those of all pieces within it, so this rules
        // out moving an element into itself or its own content. It also matches a mere mention,
        // such as an origin it follows, and then nothing is moved.
        const isInside = piece && JSON.stringify(piece).includes(idOf(holder));
        return piece && !isInside
          ? tab.moveElement(idOf(piece), idOf(holder), this.pickNeighbour(tab))
          : undefined;
      },
    ],
    'deletes an element': [
      2,
      (tab) => {
        const piece = this.pickElement(tab);
        return piece && tab.deleteElement(idOf(piece));
      },
    ],
    'makes an origin': [
      1.5,
      (tab, token) => {
        const piece = this.pickElement(tab);
        return piece && tab.markOrigin(idOf(piece), token);
      },
    ],
    'follows an origin': [
      2,
      (tab) => {
        const [piece, origin] = [this.pickElement(tab), this.pickOrigin(tab)];
        // Neither may contain the other, or a piece would have to take over something that
        // includes itself. A piece that already follows this origin is left alone, too.
        const isApart =
          piece &&
          origin &&
          piece.object.inheritData?.origin !== idOf(origin) &&
          !JSON.stringify(piece).includes(idOf(origin)) &&
          !JSON.stringify(origin).includes(idOf(piece));
        return isApart ? tab.follow(idOf(piece), idOf(origin)) : undefined;
      },
    ],
    'deletes an origin': [
      1,
      (tab) => {
        const origin = this.pickOrigin(tab);
        return origin && tab.deleteElement(idOf(origin));
      },
    ],
    'adds a page': [
      1.5,
      (tab, token) => {
        const routes = tab.configuration.pages.map(({ object }) => object.route);
        // With only start taken this gives news, and with both taken the token. Two tabs that
        // haven't heard of each other can thus add the same route.
        return tab.addPage(['start', 'news'].find((route) => !routes.includes(route)) ?? token);
      },
    ],
    'renames a page': [1.5, (tab, token) => tab.renamePage(this.pickRoute(tab), token)],
    'deletes a page': [
      0.5,
      (tab) =>
        tab.configuration.pages.length > 2 ? tab.deletePage(this.pickRoute(tab)) : undefined,
    ],
    'changes a text': [
      3,
      (tab, token) =>
        tab.setText(
          this.random.pick(['fr', 'en']),
          this.random.pick(['a', 'b', 'c', token]),
          token,
        ),
    ],
    'changes a style': [
      2,
      (tab, token) => {
        const name = this.random.pick(Object.keys(tab.configuration.css)) ?? 'title';
        return tab.setStyle(name, this.random.pick(['color', 'width', 'margin']), token);
      },
    ],
    'gives an element a style': [
      2,
      (tab) => {
        const [piece, name] = [
          this.pickElement(tab),
          this.random.pick(Object.keys(tab.configuration.css)),
        ];
        // Writes no token, as the value must be an existing class. `readFacts` leaves styles out,
        // and `findBarePiece` checks them instead.
        return piece && name && piece.object.style !== name
          ? tab.setValue(idOf(piece), 'style', name)
          : undefined;
      },
    ],
    'renames a style': [
      1.5,
      (tab, token) => {
        const name = this.random.pick(Object.keys(tab.configuration.css));
        return name && tab.renameStyle(name, token);
      },
    ],
    'changes a setting': [
      2,
      (tab, token) =>
        tab.changeSettings((settings) => {
          settings[this.random.pick(['apiBaseUrl', 'loginTestUsername', 'pathFileS3'] as const)] =
            token;
        }),
    ],
    'adds a variable': [
      1,
      (tab, token) =>
        tab.changeSettings((settings) => {
          // Shows up in `readFacts` as "variable %%T5x = T5x" for the token T5x.
          settings.globalVariables = [
            ...(settings.globalVariables ?? []),
            { type: 'static', searchValue: `%%${token}`, replaceValue: token },
          ];
        }),
    ],
    'adds a column': [
      2,
      (tab, token) =>
        tab.changeSettings(({ databaseManager }) => {
          const migrations = databaseManager?.object.migrations as object;
          // Read when the edit runs, not when it is chosen: run straight after the first
          // `choose()`, it gives 1001.
          const id = String(1000 + this.count);
          // Two may add the same one.
          const name = this.random.chance(0.3) ? 'comment' : token;
          // The quotes make only a whole name match. A column this tab already knows is not added
          // again, while another tab may still add it under a different id.
          if (!JSON.stringify(migrations).includes(`"${name}"`)) {
            const fields = [{ name, type: 'TEXT' }];
            Object.assign(migrations, {
              [id]: { id, type: 'addColumn', tableName: 'visit', fields },
            });
          }
        }),
    ],
    'adds an asset': [0.7, (tab, token) => tab.addAsset(token)],
    'runs a migration': [1, (tab) => tab.migrate(this.random.pick(['fix2', 'mig7', 'mig9']))],
  };

  /**
   * The table is filled before this body runs, so its shares can be scaled in place, once per
   * instance. The 10 of 'sets a value' becomes 1, 10 or 80.
   */
  constructor(random: Random) {
    this.random = random;
    // Each run has its favourites, which meet more often than they would among all others.
    Object.values(this.kinds).forEach((kind) => (kind[0] *= random.pick([0.1, 1, 1, 8])));
  }

  choose(): { name: string; token: string; edit: (tab: DesignerProgram) => unknown } {
    const kinds = Object.entries(this.kinds);
    const total = kinds.reduce((sum, [, [share]]) => sum + share, 0);
    let rest = this.random.next() * total;
    // Subtracts the shares in turn until the rest falls below zero. With shares 10, 1.5 and 5 and
    // a rest of 10.7, the first leaves 0.7 and the second goes negative, so the second is taken.
    // The first kind stands in if rounding lets none get there.
    const [name, [, edit]] = kinds.find(([, [share]]) => (rest -= share) < 0) ?? kinds[0];
    // No id has a capital letter like this one.
    const token = `T${++this.count}x`;
    return { name, token, edit: (tab) => edit(tab, token) };
  }

  private pickElement(tab: DesignerProgram): StoredPiece | undefined {
    const pieces = allPieces(tab.configuration).filter((piece) => piece.class === 'Panel');
    // Some stand where only a migration finds them.
    return this.random.pick(pieces.filter((piece) => tab.find(idOf(piece))));
  }

  private pickHolder(tab: DesignerProgram): StoredPiece {
    // The element is one entry beside all pages, so with two pages it is one of three. Without an
    // element, `flat()` removes the empty array. At least one page must exist, which 'deletes a
    // page' respects by leaving two.
    return this.random.pick([...tab.configuration.pages, this.pickElement(tab) ?? []].flat());
  }

  /**
   * Drawn from the whole tab, so it need not stand in the chosen holder and may even be the
   * element being moved.
   */
  private pickNeighbour(tab: DesignerProgram): string | undefined {
    const piece = this.pickElement(tab);
    return piece && idOf(piece);
  }

  private pickOrigin(tab: DesignerProgram): StoredPiece | undefined {
    const pieces = allPieces(tab.configuration);
    // Goes by the label alone, whatever the class, and unlike `pickElement` doesn't ask whether
    // the tab can find the piece.
    return this.random.pick(pieces.filter((piece) => piece.object.inheritData?.originLabel));
  }

  private pickRoute(tab: DesignerProgram): string {
    return this.random.pick(tab.configuration.pages).object.route;
  }
}

function idOf({ object }: StoredPiece): string {
  return object.id as string;
}
