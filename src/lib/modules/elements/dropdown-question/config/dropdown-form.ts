/*
 * Describes the designer's forms for a drop-down question, for its fixed options and for the table
 * that its items can come from. The forms are plain descriptions built once when the module loads;
 * the functions inside them take the piece being edited, so fields, proposals and notes can depend
 * on its settings. Two of these functions also look at the question around the table settings,
 * because the name under which an answer is stored has to fit the kind of key that is stored.
 */
import {
  choice,
  code,
  formOf,
  group,
  line,
  note,
  panel,
  piece,
  pieces,
  style,
  text,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import { findColumns, findTables } from '#lib/config-forms/designer/form/known-names';
import { findIds, warnOfId } from '#lib/config-forms/designer/form/named-pieces';
import type { DDDatabaseConfig } from '#lib/elements/dropdown-question/dd-database-config.definition';
import type { DDStaticOption } from '#lib/elements/dropdown-question/dd-static-option.definition';
import type { DropdownQuestionDefinition } from '#lib/elements/dropdown-question/dropdown-question.definition';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';

type DropDown = DropdownQuestionDefinition;

/**
 * These conditions are constants, so they must stand above the form: its description reads them
 * while the module loads.
 */
const takesSeveral = ({ multiple }: DropDown) => multiple;
const canBeEmptied = ({ displayUnselectButton }: DropDown) => displayUnselectButton;
const isFiltered = ({ filtered }: DropDown) => filtered;

/**
 * A cascade is set up on two questions. The parent tells nothing unless transferValueDynamically
 * is on, and the child listens only when its parent field holds the parent's key. The child then
 * filters its table by parentRefField, or through the related row's xxx_id when cascadeUseRelation
 * is on and the parent has a value.
 */
export const dropdownForm = formOf<DropDown>({
  heading: 'DropdownQuestion',
  left: [
    panel('Apparence', [
      questionModels,
      ...appearanceFields,
      line(
        style('dropdownStyle', 'dropdownStyle'),
        style('dropdownStyleError', 'dropdownStyleError'),
      ),
      choice('displayUnselectButton', 'displayUnselectButton', YES_OR_NO),
      line(
        style('unselectButtonStyle', 'unselectButtonStyle', { shownWhen: canBeEmptied }),
        text('unselectButtonValue', 'unselectButtonValue', { shownWhen: canBeEmptied }),
      ),
      choice('multiple', 'multiple', YES_OR_NO),
      translation('multipleSelectButtonText', 'Texte du bouton de selection', {
        shownWhen: takesSeveral,
      }),
      style('multipleSelectButtonStyle', 'Style du bouton de selection', {
        shownWhen: takesSeveral,
      }),
      translation('multipleTitleText', 'Titre de la slection', { shownWhen: takesSeveral }),
      group(
        'Android',
        [
          code('multipleAndroidTitleSize', 'multipleAndroidTitleSize'),
          code('multipleAndroidCancelButtonTextColor', 'multipleAndroidCancelButtonTextColor'),
          code('multipleAndroidConfirmButtonTextColor', 'multipleAndroidConfirmButtonTextColor'),
        ],
        { shownWhen: takesSeveral },
      ),
      group(
        'IOS',
        [
          code('multipleIosCancelButtonBgColor', 'multipleIosCancelButtonBgColor'),
          code('multipleIosConfirmButtonBgColor', 'multipleIosConfirmButtonBgColor'),
          code('multipleIosCancelButtonTextColor', 'multipleIosCancelButtonTextColor'),
          code('multipleIosConfirmButtonTextColor', 'multipleIosConfirmButtonTextColor'),
        ],
        { shownWhen: takesSeveral },
      ),
    ]),
  ],
  right: [
    panel('Validation', [
      code('defaultValue', 'defaultValue'),
      choice('required', 'required', YES_OR_NO),
      code('forbiddenValue', 'Valeur interdite'),
      code('collectionIndex', 'collectionIndex'),
    ]),
    panel('Recherche', [
      line(
        choice('filtered', 'filtered', YES_OR_NO),
        code('displayLimit', 'displayLimit', { shownWhen: isFiltered }),
      ),
      line(
        text('filterHint', 'filterHint', { shownWhen: isFiltered }),
        code('minCharFilter', 'minCharFilter', { shownWhen: isFiltered }),
      ),
    ]),
    panel('Cascade select / Rechargement liste', [
      group(
        'Cascade select - parent',
        [
          choice(
            'transferValueDynamically',
            'Informer les autres champs des changements de valeur',
            YES_OR_NO,
          ),
        ],
        { help: 'Mettre à oui notamment pour un cascade select pour le champ parent' },
      ),
      group(
        'Cascade select - enfant',
        [
          line(
            code('parent', 'Clé (key) du parent'),
            code('parentRefField', 'Champ référençant le parent'),
          ),
          choice('cascadeUseRelation', 'Utiliser la liaison dans la base de données', YES_OR_NO),
        ],
        {
          help:
            'Permet de gérer les cascades selects.\n\n' +
            "Le champ 'parent' doit être complété avec la key du dropdown parent.\n\n" +
            "Ce champ permet de catcher l'évènement de changement de valeur du parent.\n\n" +
            "Le champ 'parentRefField' indique la key du document qui doit être utilisée pour filtrer ce dropdown.",
        },
      ),
      group(
        'Rechargement liste',
        [
          code(
            'reloadFormId',
            'id du formulaire dont la soumission entraine le rechargement de la liste',
            // An id that was cleared is another thing than one that was never there.
            {
              // Turns null or undefined into an empty text and leaves any other id alone. The
              // choice further down is hidden only for the empty text, so it does show for an id
              // that is still null.
              afterChange: (question) => (question.reloadFormId ??= ''),
              proposals: () => findIds('Form'),
            },
          ),
          note(({ reloadFormId }) => warnOfId(reloadFormId), { isWarning: true }),
          choice(
            'reloadFormIdSetDocId',
            "Sélectionner l'id du document créé via le formulaire",
            YES_OR_NO,
            { shownWhen: ({ reloadFormId }) => reloadFormId !== '' },
          ),
        ],
        {
          help:
            "Permet de forcer le rechargement de la liste en cas de mise à jour d'un autre formulaire\n\n" +
            "Permet de gérer le cas d'une liste ou on peut ajouter des éléments\n\n" +
            "Indiquer l'id du formulaire mettant à jour la liste et dès qu'il sera soumis, la liste sera mise à jour",
        },
      ),
    ]),
  ],
  below: [
    pieces('options', {
      title: 'Options',
      kinds: ['DDStaticOption'],
      addText: 'Ajouter une option',
    }),
    piece('databaseOptions', {
      kind: 'DDDatabaseConfig',
      title: 'DatabaseOptions',
      addText: 'Ajouter databaseOptions',
    }),
  ],
});

/**
 * An option's value and a stored one may differ in type: "true" entered here still matches a
 * stored 1, because findItem in choice.ts compares both as "1".
 */
export const staticOptionForm = formOf<DDStaticOption>({
  below: [line(text('display', 'display'), text('value', 'value'), code('evalValue', 'evalValue'))],
});

/**
 * The column proposals for labelField depend on the table chosen beside it. warnOfKey and
 * explainKey are used here before their own lines are reached, which works because function
 * declarations are hoisted; as constants they would throw while the module loads. For any settings
 * at most one of the two notes has a text, and "Custom" gets neither.
 */
export const databaseOptionsForm = formOf<DDDatabaseConfig>({
  below: [
    line(
      code('database', 'database', { proposals: findTables }),
      code('labelField', 'labelField', { proposals: ({ database }) => findColumns(database) }),
    ),
    line(
      choice(
        'valueFieldType',
        'valueFieldType',
        [
          ['APIKey', 'APIKey'],
          ['LocalKey', 'LocalKey'],
          ['Custom', 'Custom'],
        ],
        {
          help:
            'APIKey (par défaut): fait le lien avec la clé API, permet de pusher directement les éléments sur la back avec la bonne liaison\n\n' +
            "LocalKey: Fait le lien avec la clé de bdd locale: sert lorsqu'on a pas encore la clé API (la 'vraie' liaison sera faite au moment de la synchro)\n\n" +
            'Custom: Autres cas particuliers (par exemple on veut sauvegarder un nom et pas un id)',
        },
      ),
      code('filterField', 'filterField'),
    ),
    note(warnOfKey, { isWarning: true }),
    note(explainKey),
    code('valueFieldCustom', 'valueFieldCustom', {
      // The custom column matters only for this type; the other two types imply their column.
      shownWhen: ({ valueFieldType }) => valueFieldType === 'Custom',
    }),
    pieces('filters', { title: 'Filters', kinds: ['Filter'], addText: 'Ajouter un filtre' }),
    pieces('sort', { title: 'Sort', kinds: ['Sort'], addText: 'Ajouter un tri' }),
  ],
});

/** Whoever tries the form out has often not synchronised yet, and finds nothing to choose. */
function explainKey(
  { database, valueFieldType }: DDDatabaseConfig,
  question: object | undefined,
): string | undefined {
  // An empty key falls back to the table's name, so a question without a key on the table "city"
  // is advised to use "city_localDB".
  const key = (question as Partial<DropDown> | undefined)?.key || database;
  // The table is tested first because without a question key and a table, key can be null, and
  // includes would throw on it. A key that already contains "_localDB" gets no advice here;
  // warnOfKey deals with that case.
  return database && valueFieldType === 'APIKey' && !key.includes('_localDB')
    ? `« APIKey » ne propose que les documents déjà synchronisés. Pour proposer aussi les nouveaux : « LocalKey », et la clé (key) « ${key}_localDB »`
    : undefined;
}

/** A local key is stored under a name that says so, and only a local key is. */
export function warnOfKey(
  { valueFieldType }: Pick<DDDatabaseConfig, 'valueFieldType'>,
  question: object | undefined,
): string | undefined {
  // Without a question or a key this is an empty text, which counts as not local: "LocalKey" then
  // warns and "APIKey" stays silent.
  const key = (question as Partial<DropDown> | undefined)?.key ?? '';
  // The marker may stand anywhere in the key, not just at its end.
  const isLocal = key.includes('_localDB');
  // The two types are mirror images: "city_localDB" draws a warning for "APIKey" and none for
  // "LocalKey", while "city" does the reverse.
  if (valueFieldType === 'APIKey' && isLocal) {
    return `Attention, pour un type 'APIKey', la valeur ne devrait pas être enregistrée dans un champ (key) contenant '_localDB' (réservé au cas 'LocalKey') (actuellement ${key})`;
  }
  // "Custom" passes both tests and gives undefined, whatever the key is called.
  return valueFieldType === 'LocalKey' && !isLocal
    ? `Attention, pour un type 'LocalKey', la valeur devrait être enregistrée dans un champ (key) contenant '_localDB' (actuellement ${key})`
    : undefined;
}
