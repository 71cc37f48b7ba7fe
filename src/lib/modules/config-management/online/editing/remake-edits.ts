import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import { findInconsistency } from '#lib/config-management/online/consistency-gate';
import { isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type { ImpactedConfig, ProjectConfiguration } from '#lib/documents/config-document';
import type { ChangeRecord } from './change-record';
import { changeAt, isSame, toKey } from './change-referee';
import type { Answers, EditQuestion } from './change-referee';
import { findPartsBefore } from './describe-edit';
import { EditReplay } from './edit-replay';
import { findArrivedPushes } from './lost-edits';
import { mendOrigins } from './mend-version';

export interface RemadeEdits {
  /** The configuration with the edits that could be made. */
  configuration: ProjectConfiguration;
  /** These edits, each with the parts that it changes there, and what it finds in their place. */
  commits: PendingCommit[];
  questions: EditQuestion[];
  /** Why the others wait, by their ids. */
  failures: Map<string, string>;
  /** What the designer has to know. */
  notices: string[];
}

interface Circumstances {
  /** All edits of the designer that may be on the branch in part, the oldest first. */
  known?: readonly PendingCommit[];
  answers?: Answers;
}

/**
 * Makes edits again, in their order, on a version that others may have changed since. What stands against
 * the change of somebody else is asked; until there is an answer, one's own value counts.
 */
export function remakeEdits(
  version: ProjectConfiguration,
  edits: readonly PendingCommit[],
  { known = edits, answers = new Map() }: Circumstances = {},
): RemadeEdits {
  const remade: RemadeEdits = {
    configuration: { ...version },
    commits: [],
    questions: [],
    failures: new Map(),
    notices: [],
  };
  const remadeIds = new Set(edits.map(({ id }) => id));
  const arrived = findArrivedPushes(version, known);
  for (const commit of edits) {
    if (commit.sent && arrived.has(commit.sent.push)) {
      remade.commits.push({ ...commit, impactedConfig: {}, before: {} });
      continue;
    }
    const replay = new EditReplay(remade.configuration, commit, { known, remadeIds, answers });
    try {
      replay.make(commit.change as ChangeRecord);
      replay.configuration = makeSound(remade.configuration, replay.configuration);
    } catch (failure) {
      remade.failures.set(commit.id, (failure as Error).message);
      remadeIds.delete(commit.id);
      continue;
    }
    const impactedConfig = findDifference(remade.configuration, replay.configuration);
    const before = findPartsBefore(impactedConfig, remade.configuration);
    remade.commits.push({ ...commit, impactedConfig, before });
    remade.configuration = replay.configuration;
    for (const question of replay.referee.questions) {
      const asked = remade.questions.findIndex(isAbout(question));
      if (asked < 0) {
        remade.questions.push(question);
      } else if (question.mine === undefined && isStoredPiece(question.theirs)) {
        // Whoever deletes a piece in the end has to know what others put into it.
        remade.questions[asked] = question;
      }
    }
    remade.notices.push(...replay.notices);
  }
  for (const question of remade.questions) {
    // An element that was only moved says nothing of its own, nor does a style that got another name.
    const last = edits.findLast(
      (commit) => commit.change?.type !== 'renameCssClass' && changeAt(commit, question.place),
    );
    question.mine = last ? changeAt(last, question.place)?.[1] : question.mine;
  }
  remade.questions = remade.questions.filter(({ mine, theirs }) => !isSame(mine, theirs));
  return remade;
}

function isAbout({ place }: EditQuestion): (other: EditQuestion) => boolean {
  return (other) => toKey(other.place) === toKey(place);
}

/**
 * What an edit leaves, without pieces that lost their origin. Fails when that can't be saved, or when no device could
 * open it.
 */
function makeSound(before: ProjectConfiguration, made: ProjectConfiguration): ProjectConfiguration {
  const after = findInconsistency(made) ? mendOrigins(made) : made;
  const fault = after === made ? null : findInconsistency(after);
  // What was wrong already is no reason to wait.
  if (fault && !findInconsistency(before)) {
    throw new Error(fault);
  }
  if (after.globalConfig !== before.globalConfig) {
    // Replays the migrations, as each load does.
    new DatabaseManager(structuredClone(after.globalConfig.object.databaseManager?.object));
  }
  return after;
}

function findDifference(before: ProjectConfiguration, after: ProjectConfiguration): ImpactedConfig {
  const isChanged = (one: unknown, other: unknown) =>
    one !== other && JSON.stringify(one) !== JSON.stringify(other);
  const { pages, ...parts } = after;
  const names = Object.keys(parts) as (keyof typeof parts)[];
  const changed = names.filter((name) => isChanged(before[name], after[name]));
  const older = new Map(before.pages.map((page) => [page.object.route, page]));
  const changedPages = pages.filter((page) => isChanged(older.get(page.object.route), page));
  const routes = new Set(pages.map(({ object }) => object.route));
  const deletedRoutes = [...older.keys()].filter((route) => !routes.has(route));
  return {
    ...Object.fromEntries(changed.map((name) => [name, after[name]])),
    ...(changedPages.length > 0 && { pages: changedPages }),
    ...(deletedRoutes.length > 0 && { deletedRoutes }),
  };
}
