/*
 * Describes the designer form of EvaluateLogMetadata: a note that warns that each run overwrites
 * the earlier data, then an editable list of name and expression pairs.
 */
import type {
  EvaluateLogMetadata,
  LogMetadata,
} from '#lib/actions/evaluate-log-metadata/evaluate-log-metadata.action';
import {
  code,
  formOf,
  line,
  note,
  records,
  text,
} from '#lib/config-forms/designer/form/form-definition';

export const evaluateLogMetadataForm = formOf<EvaluateLogMetadata>({
  heading: 'Evaluer les meta donnée pour les logs',
  below: [
    note(
      "Permet d'ajouter aux logs des meta données, par exemple le nom de l'utilisateur. Dans ce cas l'action à mettre après le login. " +
        'Tous les logs intègreront ensuite cette information. ATTENTION si cette action est mise à plusieurs endroit, elle écrase à chaque fois les données précédentes.',
    ),
    records('metaData', {
      addText: 'Ajouter une metadata',
      // A function rather than a shared object, so each added record is a new one and editing it
      // leaves the others alone. Both members start as empty strings.
      createRecord: (): LogMetadata => ({ name: '', evalValue: '' }),
      items: [
        line<LogMetadata>(
          text('name', 'name', { isOwn: true }),
          code('evalValue', 'eval value', { isOwn: true }),
        ),
      ],
    }),
  ],
});
