/*
 * Describes the designer's form for a list of actions, in which actions of the declared kinds can
 * be added and sorted.
 */
import { markOfAction } from '#lib/actions/framework/config/action-items';
import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import type { Action } from '#lib/config-forms/definitions/action';
import { formOf, pieces } from '#lib/config-forms/designer/form/form-definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';

export const actionListForm = formOf<ActionList>({
  below: [
    pieces('actions', {
      // `flatMap` drops the empty array, so a declaration without a name is left out.
      kinds: () => StaticDecoder.actionDeclarations.flatMap((kind) => kind?.name ?? []),
      addText: "Ajouter l'action",
      isSorted: true,
      // Group 1 with order 2 reads "1 - 2".
      describe: ({ queueGroup, queueOrder }: Action) => `${queueGroup} - ${queueOrder}`,
      markOf: markOfAction,
    }),
  ],
});
