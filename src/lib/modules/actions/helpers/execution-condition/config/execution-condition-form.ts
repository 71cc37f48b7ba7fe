/*
 * Describes the designer's form for an execution condition. The type is chosen first, and the
 * other fields show up only where that type uses them; a warning about the action id closes the
 * form. The two groups of types below drive both the choices offered and the visibility of the
 * fields, so a new type belongs in the right group.
 */
import type {
  ExecutionCondition,
  ExecutionConditionType,
} from '#lib/actions/helpers/execution-condition/execution-condition.definition';
import { choice, code, formOf, line, note } from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import { findActionIds, warnOfActionId } from '#lib/config-forms/designer/form/named-pieces';

const TAG_TYPES: ExecutionConditionType[] = [
  'atLeastOnResultWithTagHasResult',
  'allResultsWithTagHaveResult',
  'noResultWithTagHasResult',
];
/**
 * These types look at one action by its id. With 'resultWithIdHasResultAndComplement' the form
 * shows `result`, `actionId` and `resultComplement`; with 'formValid' it shows none of the three.
 */
const ID_TYPES: ExecutionConditionType[] = [
  'resultWithIdHasResult',
  'resultWithIdDoesntHaveResult',
  'resultWithIdHasResultAndComplement',
];
/**
 * Each pair is a label followed by the stored value. The grouped types and the two form types
 * serve as their own labels; only 'eval' has a separate one.
 */
const TYPES: readonly Choice[] = [
  ...[...TAG_TYPES, ...ID_TYPES, 'formValid', 'formNotValid'].map((type) => [type, type] as const),
  ['condition évaluée', 'eval'],
];

export const executionConditionForm = formOf<ExecutionCondition>({
  below: [
    // Only the ends of the long names differ, so they need the room.
    line(
      choice('type', 'Type de condition', TYPES, { isOwn: true }),
      choice(
        'result',
        'Résultat',
        [
          ['success', 'success'],
          ['error', 'error'],
        ],
        { isOwn: true, shownWhen: ({ type }) => [...TAG_TYPES, ...ID_TYPES].includes(type) },
      ),
    ),
    line(
      code('actionId', 'id', {
        isOwn: true,
        shownWhen: ({ type }) => ID_TYPES.includes(type),
        // The proposals depend on the surrounding action and its list, so the ids come from the
        // place where the condition stands.
        proposals: (_, action, list) => findActionIds(action, list),
      }),
      code('resultComplement', 'resultComplement', {
        isOwn: true,
        shownWhen: ({ type }) => type === 'resultWithIdHasResultAndComplement',
      }),
      code('actionTag', 'tag', { isOwn: true, shownWhen: ({ type }) => TAG_TYPES.includes(type) }),
      code('evalCondition', 'evalCondition', {
        isOwn: true,
        shownWhen: ({ type }) => type === 'eval',
      }),
    ),
    note((condition, _, list) => warnOfActionId(condition, list), { isWarning: true }),
  ],
});
