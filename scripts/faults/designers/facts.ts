import type {
  InheritData,
  ProjectConfiguration,
  StoredPiece,
} from '#lib/documents/config-document';

/**
 * What a configuration says, as lines that name a place and its value. What follows an origin says nothing
 * of its own.
 */
export function readFacts({
  pages,
  globalConfig,
  translations,
  css,
  assets,
}: ProjectConfiguration): Set<string> {
  const { databaseManager, globalVariables, actionList, ...settings } = globalConfig.object;
  // These follow their pages.
  delete settings.launchPage;
  delete settings.loginPage;
  const roots = [...pages, ...piecesIn(actionList)];
  const holders = new Map(roots.flatMap(holdersIn));
  return new Set([
    ...roots.flatMap((piece) => factsOf(piece, 'project', holders)),
    ...Object.entries(settings)
      .filter(([, value]) => typeof value === 'string')
      .map(([name, value]) => `settings.${name} = ${value as string}`),
    ...Object.values(databaseManager?.object.migrations ?? {}).map(
      ({ id, fields }) => `migration ${id} = ${fields?.map(({ name }) => name).join()}`,
    ),
    ...(globalVariables ?? []).map(
      ({ searchValue, replaceValue }) => `variable ${searchValue} = ${replaceValue}`,
    ),
    ...Object.entries(translations ?? {}).flatMap(([locale, texts]) =>
      Object.entries(texts).map(([key, text]) => `text ${locale} ${key} = ${text}`),
    ),
    ...Object.keys(css ?? {}).map((name) => `class ${name} = there`),
    // The class may get another name.
    ...Object.values(css ?? {}).flatMap(({ properties }) =>
      Object.entries(properties).map(([name, { webValue }]) => `style ${name} = ${webValue}`),
    ),
    ...(assets ?? []).map(({ name }) => `asset ${name} = there`),
  ]);
}

/** In which piece each one stands, also the copies that say nothing of their own. */
export function readPlaces({ pages, globalConfig }: ProjectConfiguration): Set<string> {
  const roots = [...pages, ...piecesIn(globalConfig.object.actionList)];
  return new Set(roots.flatMap(holdersIn).map(([id, holder]) => `${id} is in = ${holder}`));
}

type Holders = ReadonlyMap<unknown, unknown>;

/** In which piece each one stands. */
function holdersIn({ object }: StoredPiece): [id: unknown, holder: unknown][] {
  return Object.values(object).flatMap((value) =>
    piecesIn(value).flatMap((piece): [unknown, unknown][] => [
      [piece.object.id, object.id],
      ...holdersIn(piece),
    ]),
  );
}

function isInside(id: unknown, around: unknown, holders: Holders): boolean {
  const holder = holders.get(id);
  return !!holder && (holder === around || isInside(holder, around, holders));
}

function factsOf({ object }: StoredPiece, holder: string, holders: Holders): string[] {
  const { id, inheritData, ...values } = object;
  const isFollower = !!inheritData?.origin;
  const entries = Object.entries(values);
  const own = entries.filter(
    ([name, value]) =>
      typeof value === 'string' &&
      // It changes with the name of its class.
      name !== 'style' &&
      !(isFollower && inheritData.fields?.[name]),
  );
  return [
    ...(holder ? [`${id} is in = ${holder}`] : []),
    ...own.map(([name, value]) => `${id}.${name} = ${value as string}`),
    ...entries.flatMap(([, value]) =>
      piecesIn(value).flatMap((piece) => {
        const { origin } = piece.object.inheritData ?? {};
        const cameWithOrigin = isFollower && isInside(origin, inheritData.origin, holders);
        return factsOf(piece, cameWithOrigin ? '' : (id as string), holders);
      }),
    ),
  ];
}

/** All pieces of a configuration, each before those inside. */
export function allPieces({ pages }: ProjectConfiguration): StoredPiece[] {
  const withInner = (piece: StoredPiece): StoredPiece[] => [
    piece,
    ...Object.values(piece.object).flatMap((value) => piecesIn(value).flatMap(withInner)),
  ];
  return pages.flatMap(withInner);
}

export function piecesIn(value: unknown): StoredPiece[] {
  return [value]
    .flat()
    .filter((each): each is StoredPiece => !!(each as StoredPiece | null)?.object);
}

/** The places whose values come from an origin, and which that is. */
export function findTied(configuration: ProjectConfiguration): Map<string, string> {
  const tiesOf = ({ id, inheritData }: StoredPiece['object']): [string, string][] => {
    const { origin, fields = {} }: InheritData = inheritData ?? {};
    const names = origin ? Object.keys(fields).filter((name) => fields[name]) : [];
    return names.map((name) => [`${id}.${name}`, origin as string]);
  };
  return new Map(allPieces(configuration).flatMap(({ object }) => tiesOf(object)));
}

/** Names a piece that stands in two places, with which nobody could save any more. */
export function findTwin(configuration: ProjectConfiguration): string | undefined {
  const pieces = allPieces(configuration);
  // A copy shares these with its original until a migration gives them ids of their own.
  const older = pieces
    .filter((piece) => piece.class === 'DialogChoice')
    .flatMap(({ object }) => piecesIn(object.actions));
  const ids = pieces.filter((piece) => !older.includes(piece)).map(({ object }) => object.id);
  const twin = ids.find((id, index) => ids.indexOf(id) < index);
  return twin && `${twin} is there twice`;
}

/** Names a piece that does not say what its origin says, though it follows that. */
export function findStrayFollower(configuration: ProjectConfiguration): string | undefined {
  const pieces = new Map(allPieces(configuration).map((piece) => [piece.object.id, piece.object]));
  for (const [id, object] of pieces) {
    const { origin, fields = {} } = object.inheritData ?? {};
    const stray = Object.keys(fields).find(
      (name) => origin && fields[name] && object[name] !== pieces.get(origin)?.[name],
    );
    if (stray) {
      return `${id}.${stray} = ${object[stray] as string}, but ${origin} has ${pieces.get(origin as string)?.[stray] as string}`;
    }
  }
  return undefined;
}
