/*
 * Describes the designer's form for a video: its appearance on the left, its source and label on
 * the right, and the nested button below.
 */
import {
  choice,
  code,
  formOf,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { KEPT_ONLY } from '#lib/config-forms/designer/form/general-items';
import { nestedButton } from '#lib/elements/button/config/nested-button';
import type { VideoDefinition } from '#lib/elements/video/video.definition';

/**
 * `path` and `evalPath` can both be filled in; `VideoComponent` then takes the expression and
 * ignores the path, even if the expression gives nothing.
 */
export const videoForm = formOf<VideoDefinition>({
  heading: 'Video',
  left: [
    panel('Apparence', [
      style('style', 'style', KEPT_ONLY),
      code('width', 'width', KEPT_ONLY),
      code('height', 'height', KEPT_ONLY),
      code('stretch', 'stretch', KEPT_ONLY),
    ]),
  ],
  right: [
    panel('Champs spécifiques', [
      code('path', 'path'),
      code('evalPath', 'evalPath'),
      translation('label', 'label'),
      translation('evalLabel', 'evalLabel', KEPT_ONLY),
      choice(
        'conditionOperator',
        'conditionOperator',
        [
          ['Or', 'or'],
          ['And', 'and'],
        ],
        KEPT_ONLY,
      ),
    ]),
  ],
  below: nestedButton,
});
