/*
 * Describes the designer form for a rotation action: a single choice among the steps that `rotate`
 * on a phone distinguishes, each labelled with its own value.
 */
import type { Rotation } from '#lib/actions/rotation/rotation.action';
import { choice, formOf } from '#lib/config-forms/designer/form/form-definition';

const STEPS = [
  'enableRotation',
  'disableRotation',
  'setPortrait',
  'setLandscape',
  'setPortraitAndDisable',
  'setLandscapeAndDisable',
];

export const rotationForm = formOf<Rotation>({
  heading: 'Rotation',
  below: [
    choice(
      'actionType',
      "Type d'action",
      STEPS.map((step) => [step, step]),
    ),
  ],
});
