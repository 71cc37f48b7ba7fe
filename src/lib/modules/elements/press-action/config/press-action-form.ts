/*
 * Describes the designer's form for a press action. The type decides what follows the first line:
 * 'dialog' brings the texts and choices of a dialog, 'action' a list of actions, and no type a
 * note that a press does nothing. A route brings a warning, whatever the type is.
 */
import { markOfAction } from '#lib/actions/framework/config/action-items';
import type { Action } from '#lib/config-forms/definitions/action';
import {
  choice,
  code,
  formOf,
  group,
  line,
  note,
  pieces,
  text,
} from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES } from '#lib/config-forms/designer/form/general-items';
import type { PressAction } from '#lib/elements/press-action/press-action.definition';

/**
 * Serves twice: as the help of the route field, and as the warning once a route is filled in.
 */
const ROUTE_HELP =
  "Cette route est seulement gardée, elle n'ouvre rien : ajoutez l'action « Link » pour ouvrir une page";

export const pressActionForm = formOf<PressAction>({
  below: [
    line(
      choice(
        'type',
        "Type d'action",
        [
          ['dialog', 'dialog'],
          ['action', 'action'],
        ],
        { isOwn: true },
      ),
      code('route', 'Route', { isOwn: true, help: ROUTE_HELP }),
      code('routeParam', 'routeParam', { isOwn: true }),
    ),
    note("Sans type d'action, un appui ne fait rien", { shownWhen: ({ type }) => !type }),
    note(ROUTE_HELP, { isWarning: true, shownWhen: ({ route }) => route }),
    group(
      'Dialog',
      [
        line(
          text('dialogText', 'text', { isOwn: true }),
          text('dialogCancelButtonText', 'cancelButtonText', { isOwn: true, ...ON_PHONES }),
        ),
        pieces('dialogChoices', {
          kinds: ['DialogChoice'],
          title: 'DialogChoices',
          addText: 'Ajouter un DialogChoice',
          // A choice may have no label, and is then described by an empty text.
          describe: ({ label }: { label: string | null }) => label ?? '',
        }),
      ],
      { shownWhen: ({ type }) => type === 'dialog' },
    ),
    pieces('actions', {
      title: 'Actions',
      kinds: ['Link', 'Update', 'Delete', 'AddStoreData', 'ExecuteExpression'],
      addText: "Ajouter l'action",
      // A group 'main' with order 2 reads 'main - 2'.
      describe: ({ queueGroup, queueOrder }: Action) => `${queueGroup} - ${queueOrder}`,
      markOf: markOfAction,
      shownWhen: ({ type }) => type === 'action',
    }),
  ],
});
