import type { Context } from '#lib/config-forms/definitions/context';
import type { CaptureTarget } from '#lib/dynamic/expressions/transfer/dynamic-event';

/** The question for which a run takes something. */
export function getCaptureTarget({ formFieldKeyToUpdate, controlId }: Context): CaptureTarget {
  return { questionKey: formFieldKeyToUpdate, controlId };
}
