import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type {
  PendingCommit,
  ValueChange,
} from '#lib/config-management/online/versions/pending-commit';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { nameOf } from './merge-changes';
import type { Parts } from './piece-places';

/** Behind the id of a piece, names the one around it. */
const PARENT = ' parent';

/** What a push makes of a branch. */
interface PushedEdits {
  commits: readonly PendingCommit[];
  configuration: ProjectConfiguration;
}

/** The edits of a push, each with what it changes and what the branch holds there once the push has arrived. */
export function describeSent({
  commits,
  configuration,
}: PushedEdits): Pick<PendingCommit, 'id' | 'sent'>[] {
  const push = ComponentUtils.generateId();
  const pushed = valuesOf(configuration);
  return commits.map(({ id, before, impactedConfig, sent }) => {
    if (sent && Object.keys(impactedConfig).length === 0) {
      // An earlier push of it has arrived, whatever becomes of this one.
      return { id, sent };
    }
    const [older, newer] = [before ?? {}, impactedConfig].map(valuesOf);
    const places = [...new Set([...older.keys(), ...newer.keys()])];
    const changed = places.filter((place) => older.get(place) !== newer.get(place));
    const changes = [
      // An earlier push of it may have arrived, though nobody heard of it.
      ...(sent?.changes ?? []).map(([place, was]) => [place, was] as const),
      ...changed.map((place) => [place, older.get(place)] as const),
    ];
    return {
      id,
      sent: { push, changes: changes.map(([place, was]) => [place, was, pushed.get(place)]) },
    };
  });
}

/** The pushes whose answer was lost, and of which a branch holds all. */
export function findArrivedPushes(
  branch: ProjectConfiguration,
  known: readonly PendingCommit[],
): ReadonlySet<string | undefined> {
  const sent = known.flatMap((commit) => commit.sent ?? []);
  const now = sent.length > 0 ? valuesOf(branch) : new Map<string, string>();
  // A later edit that has arrived, too, may have left something else there.
  const isThere = ([place, , after]: ValueChange, index: number) => {
    const value = now.get(place);
    const isLeft = ([other, , left]: ValueChange) => other === place && left === value;
    return value === after || sent.slice(index + 1).some(({ changes }) => changes.some(isLeft));
  };
  const isMissing = new Set(
    sent
      .filter(({ changes }, index) => !changes.every((change) => isThere(change, index)))
      .map(({ push }) => push),
  );
  // The order of elements says nothing of itself.
  const telling = sent.filter(({ changes }) => changes.some(([, was, is]) => was !== is));
  return new Set(telling.map(({ push }) => push).filter((push) => !isMissing.has(push)));
}

/**
 * The edits of which a branch holds something as it was before they were pushed. What somebody has changed
 * since is not lost, nor what a later push took back.
 */
export function findLostEdits(
  branch: ProjectConfiguration,
  edits: readonly PendingCommit[],
): PendingCommit[] {
  const now = valuesOf(branch);
  const wanted = new Map<string, string | undefined>(now);
  // What an earlier edit left is no change of somebody else, also when it was pushed last.
  const earlier = new Map<string, string | undefined>();
  for (const [place, before, after] of edits.flatMap(({ sent }) => sent?.changes ?? [])) {
    // A piece that was moved is nowhere when somebody replaced only the page that got it.
    const value = wanted.get(place);
    const isNowhere = place.endsWith(PARENT) && !!after && !value;
    const isOwn = earlier.has(place) && value === earlier.get(place);
    if (value === before || isOwn || isNowhere) {
      wanted.set(place, after);
    }
    earlier.set(place, after);
  }
  const isLost = ([place, , after]: ValueChange) => {
    const value = now.get(place);
    return value !== wanted.get(place) && value !== after;
  };
  return edits.filter(({ sent }) => sent?.changes.some(isLost));
}

/** All values by their places. A piece is a place of its own, wherever it stands. */
function valuesOf({ pages, globalConfig, tests, translations, css, assets }: Parts) {
  const values = new Map<string, string>();
  const add = (value: unknown, place: string, holder = '') => {
    if (isStoredPiece(value) && value.object.id) {
      const { id, ...own } = value.object;
      values.set(`${id}${PARENT}`, holder);
      // It changes with each neighbour.
      delete own.order;
      Object.entries(own).forEach(([name, inner]) => add(inner, `${id} ${name}`, id));
    } else if (Array.isArray(value)) {
      value.forEach((entry) => add(entry, `${place} ${nameOf(entry)}`, holder));
    } else if (typeof value === 'object' && value !== null) {
      Object.entries(value).forEach(([name, inner]) => add(inner, `${place} ${name}`, holder));
    } else if (value !== undefined && value !== null && value !== '') {
      values.set(place, String(value));
    }
  };
  add({ pages, globalConfig, tests, translations, css, assets }, '');
  return values;
}
