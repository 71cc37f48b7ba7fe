import {
  collectIds,
  collectPieces,
  forEachChild,
  isStoredPiece,
  piecesIn,
} from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { contentOf } from '#lib/config-management/online/versions/commit-parts';
import type { CommitPart } from '#lib/config-management/online/versions/commit-parts';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { isRecord, mergeChanges, nameOf } from './merge-changes';
import type { Choose } from './merge-changes';
import { findPlace } from './piece-places';
import type { Parts } from './piece-places';

/** Where a value stands: the id of a piece or the name of a part, then names down to the value. */
export type Place = readonly string[];

/** A value that the designer changed, and somebody else, too. A missing one was deleted. */
export interface EditQuestion {
  place: Place;
  mine: unknown;
  theirs: unknown;
}

/** Whose value counts, by the keys of places. Without an answer it is one's own. */
export type Answers = ReadonlyMap<string, 'mine' | 'theirs'>;

export function toKey(place: Place): string {
  return JSON.stringify(place);
}

export interface ReplayCircumstances {
  /** All edits that the designer made, the oldest first. */
  known: readonly PendingCommit[];
  /** The ids of those that are made again, but for those that can't be. */
  remadeIds: ReadonlySet<string>;
  answers: Answers;
}

/** Tells, while an edit is made again, the changes of others from those of the designer himself. */
export class ChangeReferee {
  readonly questions: EditQuestion[] = [];
  /** Pieces that the edit changed, and that stand elsewhere by now. */
  readonly moved: StoredPiece[] = [];

  constructor(
    private readonly commit: PendingCommit,
    private readonly circumstances: ReplayCircumstances,
    private readonly isStanding: (id?: string) => boolean,
  ) {}

  /** Decides about the values below a place. */
  chooseIn(root: Place): Choose {
    return (stored, edited, path) =>
      // Whether a value follows its origin goes with the value.
      path.includes('inheritData')
        ? edited
        : this.choose(this.placeOf([...root, ...path]), stored, edited);
  }

  choose(place: Place, stored: unknown, edited: unknown): unknown {
    const chosen = this.decide(place, stored, edited);
    const isBack = stored === undefined && chosen === edited && isStoredPiece(edited);
    return isBack ? this.withoutStanding(this.withoutDropped(edited)) : chosen;
  }

  private decide(place: Place, stored: unknown, edited: unknown): unknown {
    const before = this.valueBefore(place);
    if (isSame(stored, edited) || isOrder(place, stored)) {
      return stored;
    }
    if (isSame(stored, before)) {
      return edited;
    }
    if (stored === undefined && isStoredPiece(edited) && this.isStanding(edited.object.id)) {
      this.moved.push(edited);
      return stored;
    }
    const { known, answers } = this.circumstances;
    if (stored === undefined && isStoredPiece(edited) && this.isNeverAdded(edited.object.id)) {
      return stored;
    }
    const own = known.find((other) => this.isValueOf(other, place, stored));
    if (own) {
      // A later edit of one's own is on the branch already.
      const isLater = known.indexOf(own) > known.indexOf(this.commit);
      return isLater ? stored : stored === undefined ? withoutOlder(before, edited) : edited;
    }
    this.questions.push({ place, mine: edited, theirs: stored });
    return answers.get(toKey(place)) === 'theirs' ? stored : edited;
  }

  /**
   * Decides about a piece that isn't there, and those around it, from inside out. Fails when that is because an
   * edit that added one of them isn't made.
   */
  chooseDeleted(pieces: readonly StoredPiece[]): StoredPiece | undefined {
    const missing = pieces.find(({ object }) => this.isNeverAdded(object.id));
    if (missing) {
      const { id, route = id } = missing.object;
      throw new Error(`${route as string} n'existe pas sans le commit qui l'ajoute`);
    }
    const outermost = pieces[pieces.length - 1];
    return this.choose([outermost.object.id as string], undefined, outermost) as
      StoredPiece | undefined;
  }

  /** Whether something is missing because the edit that adds it isn't made. */
  isNeverAdded(root = '', ...names: string[]): boolean {
    return this.circumstances.known.some((other) => {
      const change = this.isMade(other) ? undefined : changeAt(other, [root, ...names]);
      return !!change && change[0] === undefined;
    });
  }

  /** The edits on which this one was made, but which aren't made now. */
  findMissing(): PendingCommit[] {
    const { known } = this.circumstances;
    const earlier = known.slice(0, Math.max(0, known.indexOf(this.commit)));
    return earlier.filter((other) => !this.isMade(other));
  }

  /** Later edits that the branch may have already. */
  findAhead(): PendingCommit[] {
    const { known } = this.circumstances;
    return known
      .slice(known.indexOf(this.commit) + 1)
      .filter(({ settled, sent }) => settled === 'pushed' || !!sent);
  }

  private isMade({ id, settled }: PendingCommit): boolean {
    return settled === 'pushed' || this.circumstances.remadeIds.has(id);
  }

  /** A value that was copied from a place, without what was dropped there since. */
  undoDropped(place: Place, value: unknown): unknown {
    return this.findDropped().reduceRight((result, commit) => {
      const change = changeAt(commit, place);
      return change && isSame(change[1], result) ? change[0] : result;
    }, value);
  }

  private findDropped(): PendingCommit[] {
    return this.circumstances.known.filter(({ settled }) => settled === 'dropped');
  }

  /** A piece that comes back, without what other edits had changed in it that were dropped since. */
  private withoutDropped(piece: StoredPiece): StoredPiece {
    return this.findDropped().reduceRight((result, { before = {}, impactedConfig }) => {
      const [older, newer] = [before, impactedConfig].map(
        (parts) => findPlace(parts, piece.object.id)?.piece,
      );
      return older && newer ? mergeChanges(result, newer, older, (changed) => changed) : result;
    }, piece);
  }

  /**
   * A copy without the pieces that stand elsewhere by now, or in another place of it, or were never added.
   * Those that the branch holds in the piece itself stay.
   */
  withoutStanding<Piece extends StoredPiece>(piece: Piece, now?: Piece): Piece {
    const copy = structuredClone(piece);
    const here = collectIds(collectPieces(now));
    const ids = new Set<unknown>();
    const isLeftOut = ({ object: { id } }: StoredPiece) =>
      !!id && (ids.has(id) || (!here.has(id) && (this.isStanding(id) || this.isNeverAdded(id))));
    const tidy = (each: StoredPiece) => {
      const { object } = each;
      const lists = new Set<string>();
      forEachChild(each, (_child, name) => Array.isArray(object[name]) && lists.add(name));
      for (const name of lists) {
        const entries = object[name] as unknown[];
        object[name] = entries.filter((entry) => !isStoredPiece(entry) || !isLeftOut(entry));
        piecesIn(object[name]).forEach((inner) => ids.add(inner.object.id));
      }
      forEachChild(each, tidy);
    };
    tidy(copy);
    return copy;
  }

  private valueBefore(place: Place): unknown {
    return valueAt(this.commit.before ?? {}, place);
  }

  /** Whether another edit of the designer found this value in its place, or may have left it there. */
  private isValueOf(other: PendingCommit, place: Place, value: unknown): boolean {
    const { known } = this.circumstances;
    const isAhead = !other.settled && known.indexOf(other) > known.indexOf(this.commit);
    const mayBeThere = other.sent || (this.isMade(other) && !isAhead);
    const values = changeAt(other, place)?.slice(0, mayBeThere ? 2 : 1);
    return other !== this.commit && !!values?.some((each) => isSame(each, value));
  }

  /** A piece may have gone elsewhere, so its place begins with itself. */
  private placeOf(path: Place): Place {
    const { before = {}, impactedConfig } = this.commit;
    const isPiece = (name: string) =>
      !!findPlace(before, name) || !!findPlace(impactedConfig, name);
    return path.slice(Math.max(0, path.findLastIndex(isPiece)));
  }
}

/** The values in a place before and after an edit; nothing when it left them alone. */
export function changeAt(
  { before, impactedConfig }: PendingCommit,
  place: Place,
): [before: unknown, after: unknown] | undefined {
  if (!before) {
    return undefined;
  }
  const [older, newer] = [valueAt(before, place), valueAt(impactedConfig, place)];
  return isSame(older, newer) ? undefined : [older, newer];
}

/** The value in its place; "parent" names the piece around an element. */
function valueAt(parts: Parts, [root, ...names]: Place): unknown {
  const place = findPlace(parts, root);
  if (names[0] === 'parent') {
    return place?.parent?.object.id;
  }
  return names.reduce<unknown>(
    (value, name) =>
      Array.isArray(value)
        ? value.find((entry) => nameOf(entry) === name)
        : (value as Record<string, unknown> | null | undefined)?.[name],
    place?.piece ?? contentOf(parts, root as CommitPart),
  );
}

/** Where an element stands among its neighbours, which others change with each of these. */
function isOrder([, , name]: Place, value: unknown): boolean {
  return name === 'order' && !Number.isNaN(Number(value));
}

/** Where an element stands among its neighbours is nobody's change, and an emptied field is as empty as a missing one. */
export function isSame(one: unknown, other: unknown): boolean {
  return toText(one) === toText(other);
}

function toText(value: unknown): string | undefined {
  return value === '' || value === null
    ? undefined
    : JSON.stringify(value, function (this: { id?: unknown }, name, inner: unknown) {
        return name === 'order' && this.id && !Number.isNaN(Number(inner)) ? undefined : inner;
      });
}

/** What an edit added to a class of styles, or to the texts of a language, that an earlier one makes. */
function withoutOlder(before: unknown, edited: unknown): unknown {
  if (!isRecord(before) || !isRecord(edited) || isStoredPiece(edited)) {
    return edited;
  }
  const isName = (name: string) => name === 'className' || name === 'propertyName';
  return Object.fromEntries(
    Object.entries(edited)
      .filter(([name, value]) => isName(name) || !isSame(before[name], value))
      .map(([name, value]) => [name, withoutOlder(before[name], value)]),
  );
}
