/*
 * Compares a configuration before and after an edit and puts into words the references that broke
 * in between. One search looks for actions whose condition waits for an action outside their own
 * list, the other for properties with an id that no piece has. Both hand their matches to
 * findPieces, whose strings are then compared between the two versions.
 */
import type { ExecutionCondition } from '#lib/actions/helpers/execution-condition/execution-condition.definition';
import { isReference } from '#lib/config-management/online/editing/copy-piece';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { ConfigBrowserService } from './config-browser.service';
import { findPieces, listUses } from './find-uses';
import { collectIds, collectPieces, piecesIn } from './pieces';

/**
 * Each row runs on its own and gives at most one warning. The searches are function declarations,
 * so they can be named here before they appear.
 */
const FINDS: [text: string, find: (configuration: ProjectConfiguration) => string[]][] = [
  ["Ne s'exécute pas, sans l'action que sa condition attend", findStoppedActions],
  ["Nomme un élément qui n'existe pas", findStrayReferences],
];

/** Names the pieces that since an edit wait for one that isn't there, in words. */
export function warnOfLostReferences(
  before: ProjectConfiguration,
  after: ProjectConfiguration,
): string[] {
  return FINDS.flatMap(([text, find]) => {
    const found = find(after);
    // The earlier version is searched only if the later one has findings, which spares a second
    // walk in the usual case.
    const known = found.length > 0 ? find(before) : [];
    // Uses are compared as text: if 'a (home)' was known and 'a (home)' and 'b (home)' are found,
    // 'b (home)' alone is left.
    const added = found.filter((use) => !known.includes(use));
    return added.length > 0 ? `${text} : ${listUses(added)}` : [];
  });
}

/** Whether a condition asks for the result of an action that doesn't run with its own. It never holds then. */
export function lacksAction(condition: object, actions: readonly { id?: unknown }[]): boolean {
  const { type, actionId, isDismissed } = condition as Partial<ExecutionCondition>;
  // A missing type turns into the text 'undefined' and asks for nothing. 'resultWithIdHasResult'
  // matches, 'noResultWithTagHasResult' does not.
  const isAsked = !isDismissed && String(type).startsWith('resultWithId');
  return isAsked && !actions.some(({ id }) => id === actionId);
}

function findStoppedActions(configuration: ProjectConfiguration): string[] {
  const stopped = collectPieces(ConfigBrowserService.inheritPerimeter(configuration)).flatMap(
    (holder) => {
      const actions = piecesIn(holder.object.actions);
      const values = actions.map(({ object }) => object);
      return actions.filter(({ object }) =>
        piecesIn(object.executionConditions).some((each) => lacksAction(each.object, values)),
      );
    },
  );
  // The pieces are matched by identity, so findPieces has to meet the same objects that were
  // collected above, not copies of them.
  return stopped.length > 0 ? findPieces(configuration, (piece) => stopped.includes(piece)) : [];
}

function findStrayReferences(configuration: ProjectConfiguration): string[] {
  const ids = collectIds(collectPieces(ConfigBrowserService.inheritPerimeter(configuration)));
  return findPieces(configuration, ({ object }) =>
    Object.entries(object).some(
      ([name, value]) =>
        isReference(name) &&
        !!value &&
        value !== 'all' &&
        !ids.has(value as string) &&
        !isUnused(name, object),
    ),
  );
}

/** What a form hides keeps its value. Conditions look no further than their list. */
function isUnused(name: string, { dataType }: StoredPiece['object']): boolean {
  // An actionId is judged by findStoppedActions instead. A piece with dataType 'ReloadList' may
  // thus keep a formId of a removed form, but its listId has to exist.
  return (
    name === 'actionId' ||
    (name === 'formId' && dataType !== 'ForceFormFieldValue') ||
    (name === 'listId' && dataType !== 'ReloadList')
  );
}
