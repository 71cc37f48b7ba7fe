/*
 * Lays out the designer's form for the TakeVideo action: the prefix of the file name and the
 * nested action list.
 */
import type { TakeVideo } from '#lib/actions/take-video/take-video.action';
import { code, formOf, piece } from '#lib/config-forms/designer/form/form-definition';

export const takeVideoForm = formOf<TakeVideo>({
  heading: 'TakeVideo',
  below: [
    code('videoPrefix', 'videoPrefix'),
    piece('actionList', { kind: 'ActionList', title: 'Action List' }),
  ],
});
