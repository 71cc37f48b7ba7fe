/*
 * Lays out the designer's form for the TakePicture action, with the size limit and the yes-or-no
 * drawing choice on one line.
 */
import type { TakePicture } from '#lib/actions/take-picture/take-picture.action';
import { choice, formOf, line, number } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

export const takePictureForm = formOf<TakePicture>({
  heading: 'TakePicture',
  below: [
    line(
      number('pictureMaxDimension', 'pictureMaxDimension'),
      choice('drawing', 'Drawing', YES_OR_NO),
    ),
  ],
});
