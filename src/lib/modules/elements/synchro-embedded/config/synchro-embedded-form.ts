/*
 * Lays out the designer's form for the synchronisation bar: the identity of the piece, two
 * switches and the id to listen to, with a warning note that depends on that id.
 */
import { choice, code, formOf, note, slot } from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import { IdentityComponent } from '#lib/config-forms/designer/form/identity.component';
import { findIds, warnOfId } from '#lib/config-forms/designer/form/named-pieces';
import type { SynchroEmbedded } from '#lib/elements/synchro-embedded/synchro-embedded.definition';

/**
 * The second entries are real booleans, not the strings shown beside them.
 */
const TRUE_OR_FALSE: readonly Choice[] = [
  ['true', true],
  ['false', false],
];

export const synchroEmbeddedForm = formOf<SynchroEmbedded>({
  heading: 'Synchro Embedded',
  hasNoGeneralPanel: true,
  below: [
    slot(IdentityComponent),
    choice('taskProgressionDisplay', 'taskProgressionDisplay', TRUE_OR_FALSE, { isOwn: true }),
    choice('miniSynchro', 'miniSynchro', TRUE_OR_FALSE, { isOwn: true }),
    code('listenToSynchroId', 'listenToSynchroId', {
      isOwn: true,
      // Puts "all" before the ids of the synchronisations, which are looked up at each call.
      proposals: () => ['all', ...findIds('Synchronization')],
    }),
    note(({ listenToSynchroId }) => warnOfId(listenToSynchroId), { isWarning: true }),
  ],
});
