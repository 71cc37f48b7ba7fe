/*
 * Lays out the designer's form for the Synchronization action: credentials, media addresses, the
 * choice of a single document, and the list of tables. Each entry is tied to a property of the
 * action by its name. Two notes stand around the table list: a warning whose text and visibility
 * follow the action being edited, and a fixed reminder about reloading lists.
 */
import type { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import {
  code,
  formOf,
  line,
  note,
  pieces,
  secret,
  tick,
} from '#lib/config-forms/designer/form/form-definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

/**
 * The warning asks for "une table" when syncOneElement is ticked and "au moins une table"
 * otherwise, and it goes away once hasTable finds an enabled one.
 */
export const synchronizationForm = formOf<Synchronization>({
  heading: 'Synchronization',
  below: [
    line(
      code('username', 'username', {
        help:
          'A saisir pour une authentification basique (basic auth).\n\n' +
          'Pour une authentification via cognito, utiliser la clé Authorization dans API Header (config globale)',
      }),
      secret('password', 'password'),
    ),
    code('mediaBaseUrl', "Base de l'URL pour télécharger les médias", {
      help: 'A saisir si les médias ne sont pas des URL mais des noms.',
    }),
    code('mediaUrlTransform', 'Opération de transformation des url de médias', {
      help:
        "A indiquer si l'url des médias (enregistrée dans la table) n'est pas la bonne et doit être transformée.\n\n" +
        "Par exemple : __originalUrl__.replace('xxx','yyy')",
    }),
    line(
      tick('syncOneElement', 'Synchroniser uniquement un élement', {
        help: "l'expression classique pour un submit form : submitedDocument",
      }),
      code(
        'oneElementPath',
        "Chemin de l'élément depuis le contexte (expression à évaluer dans le contexte)",
      ),
    ),
    note(
      ({ syncOneElement }) =>
        `Attention : Vous denez selectionner ${syncOneElement ? '' : 'au moins '}une table`,
      { isWarning: true, shownWhen: (action) => !hasTable(action) },
    ),
    pieces('tables', {
      title: 'Tables',
      // Being a function, it reads the tables when the form calls it, so that loading this module
      // does not need a database manager yet.
      kinds: () => Object.keys(StaticConfig.databaseManager.tables),
      kindNames: { kind: 'SyncTable', property: 'name' },
      chooseText: 'Table à ajouter',
      addText: 'Ajouter la table',
      firstValues: { enabled: true },
    }),
    note(
      "Les listes affichées ne changent pas d'elles-mêmes : ajoutez ensuite l'action « GenerateDynamicData » avec « ReloadList »",
    ),
  ],
});

/** Older configurations hold the tables under their names. */
function hasTable({ tables }: Synchronization): boolean {
  // Object.values takes a list and a record alike, and null or missing tables count as none. One
  // enabled entry is enough: { a: { enabled: false }, b: { enabled: true } } gives true.
  return Object.values((tables as SyncTable[] | null) ?? {}).some(({ enabled }) => enabled);
}
