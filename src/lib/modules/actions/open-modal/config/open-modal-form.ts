/*
 * Describes the designer form of the modal action, where the chosen type decides which fields
 * show: a page has its route, height and waiting fields, and a media has only its expression.
 */
import type { OpenModal } from '#lib/actions/open-modal/open-modal.action';
import { findRoutes } from '#lib/config-forms/designer/form/known-names';
import { choice, code, formOf, line, tick } from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES } from '#lib/config-forms/designer/form/general-items';

const isPage = ({ type }: OpenModal) => type === 'page';

/**
 * The values 'page' and 'showMedia' are the ones `OpenModal` switches on when it runs, and it
 * throws for another.
 */
export const openModalForm = formOf<OpenModal>({
  heading: 'Open Modal',
  below: [
    choice('type', 'type', [
      ['Normale (page)', 'page'],
      ['Modal média', 'showMedia'],
    ]),
    line(
      code('route', 'Route', { shownWhen: isPage, proposals: findRoutes }),
      code('evalRoute', 'evalRoute', { shownWhen: isPage }),
    ),
    line(
      code('forceModalHeight', 'Hauteur de la modale', { shownWhen: isPage, ...ON_PHONES }),
      tick(
        'waitModalCloseToTerminateAction',
        'Attendre que la modale soit fermée pour continuer les actions',
        { shownWhen: isPage },
      ),
    ),
    code('evalMedia', 'Media (eval)', { shownWhen: ({ type }) => type === 'showMedia' }),
  ],
});
