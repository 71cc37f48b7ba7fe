import {
  choice,
  code,
  formOf,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { nestedButton } from '#lib/elements/button/config/nested-button';
import type { VideoDefinition } from '#lib/elements/video/video.definition';

export const videoForm = formOf<VideoDefinition>({
  heading: 'Video',
  left: [
    panel('Apparence', [
      style('style', 'style'),
      code('width', 'width'),
      code('height', 'height'),
      code('stretch', 'stretch'),
    ]),
  ],
  right: [
    panel('Champs spécifiques', [
      code('path', 'path'),
      code('evalPath', 'evalPath'),
      translation('label', 'label'),
      translation('evalLabel', 'evalLabel'),
      choice('conditionOperator', 'conditionOperator', [
        ['Or', 'or'],
        ['And', 'and'],
      ]),
    ]),
  ],
  below: nestedButton,
});
