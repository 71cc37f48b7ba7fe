/*
 * Turns the plain execution conditions of pieces into pieces of their own, in place. The pieces
 * whose first condition is still plain are gathered before anything changes, then converted with
 * the origins first. A follower's new conditions can then be tied by id to those just made for its
 * origin.
 */
import {
  collectPieces,
  getOrigin,
  isOrigin,
  isStoredPiece,
} from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { allRoots, createPiece } from './change-pieces';
import type { Migration } from './change-pieces';

interface OlderCondition {
  type?: unknown;
  tag?: unknown;
  id?: unknown;
  result?: unknown;
  resultComplement?: unknown;
}

/** Makes pieces of the conditions under which actions run; those of a target follow those of its origin. */
export const convertExecutionConditions: Migration = (configuration) => {
  const pieces = collectPieces(allRoots(configuration));
  // Reversed because a Map keeps the last entry for a key: of two pieces with the same id, the
  // first one in the configuration counts.
  const byId = new Map(pieces.map((piece) => [piece.object.id, piece] as const).reverse());
  const older = pieces.filter((piece) => {
    const [first] = conditionsOf(piece);
    return first && !isStoredPiece(first);
  });
  // Targets look for the new conditions of their origins.
  for (const piece of [...older.filter(isOrigin), ...older.filter((each) => !isOrigin(each))]) {
    // A piece without origin looks up an empty id here, and its conditions are simply made without
    // a counterpart.
    const origin = byId.get(getOrigin(piece) ?? '');
    piece.object.executionConditions = conditionsOf(piece).map((condition) =>
      isStoredPiece(condition) ? condition : convertCondition(condition, piece, origin),
    );
  }
};

function convertCondition(
  { type, tag, id, result, resultComplement }: OlderCondition,
  piece: StoredPiece,
  origin: StoredPiece | undefined,
): StoredPiece {
  const values = { type, actionTag: tag, actionId: id, result, resultComplement };
  const condition = createPiece('ExecutionCondition', values);
  const counterpart = origin && conditionsOf(origin).find((each) => isSame(each, values));
  Object.assign(condition.object.inheritData as object, {
    ...(isOrigin(piece) && { isOrigin: true }),
    ...(counterpart && { origin: (counterpart as StoredPiece).object.id }),
  });
  return condition;
}

/**
 * Plain records never match, so an origin has to be converted before its followers. The results
 * are not compared: a condition that differs from its counterpart only in `result` is still tied
 * to it.
 */
function isSame(condition: OlderCondition | StoredPiece, values: Record<string, unknown>): boolean {
  return (
    isStoredPiece(condition) &&
    ['type', 'actionId', 'actionTag'].every((name) => condition.object[name] === values[name])
  );
}

function conditionsOf(piece: StoredPiece): (OlderCondition | StoredPiece)[] {
  return (piece.object.executionConditions ?? []) as (OlderCondition | StoredPiece)[];
}
