/*
 * Describes the form in which the designer edits a media question: appearance and validation on
 * the left, the question's own fields on the right, and the nested button with the press actions
 * below. Fields that other elements have too come from shared lists, which are spread in here, so
 * a change to those reaches the other forms that use them.
 */
import {
  choice,
  formOf,
  group,
  line,
  note,
  panel,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import { KEPT_ONLY, YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import { hasNoAction, nestedButton } from '#lib/elements/button/config/nested-button';
import type { MediaQuestion } from '#lib/elements/media-question/media-question.definition';
import { STRETCHES } from '#lib/elements/picture/config/picture-form';
import { pressActions } from '#lib/elements/press-action/config/press-actions';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';

/**
 * The note below appears when hasNoAction holds. It names TakeVideo only when mediaType is
 * 'video'; with any other value, an unset one too, it names TakePicture.
 */
export const mediaForm = formOf<MediaQuestion>({
  heading: 'MediaQuestion',
  left: [
    panel('Apparence', [
      questionModels,
      group('Champs communs à toutes les questions', appearanceFields),
      group('Champs spécifiques', [
        line(
          style('buttonStyle', 'buttonStyle', { isModelled: true, ...KEPT_ONLY }),
          style('mediaStyle', 'mediaStyle', { isModelled: true }),
        ),
        choice('stretch', 'stretch', STRETCHES),
      ]),
    ]),
    panel('Validation', [choice('required', 'required', YES_OR_NO)]),
  ],
  right: [
    panel('Question - champs spécifiques', [
      line(
        choice('multiple', 'multiple', YES_OR_NO),
        choice('mediaType', 'mediaType', [
          ['picture', 'picture'],
          ['video', 'video'],
        ]),
      ),
      choice('editPicture', 'Editer la photo (drawing)', YES_OR_NO, {
        help: "Affiche un bouton 'modifier' en dessous de la photo dans le formulaire. Celui-ci ouvre le drawing et permet de dessiner sur la photo",
      }),
    ]),
  ],
  below: [
    note<MediaQuestion>(
      ({ mediaType }) =>
        `Rien ne se prend sans un bouton qui a l'action « ${mediaType === 'video' ? 'TakeVideo' : 'TakePicture'} »`,
      { shownWhen: hasNoAction },
    ),
    ...nestedButton,
    ...pressActions,
  ],
});
