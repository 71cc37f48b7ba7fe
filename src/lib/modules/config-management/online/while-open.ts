import { filter } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import type { NoticesService } from './notices.service';

/**
 * Lets an act that had to wait go on only where it began. When another project or branch was opened
 * meanwhile, the designer reads what has not been done.
 */
export function whileOpen<Value>(
  notices: NoticesService,
  notDone: string,
): MonoTypeOperatorFunction<Value> {
  const place = getEditedBranch();
  return filter(() => {
    const isOpen = isStillEdited(place);
    if (!isOpen) {
      notices.show(`${notDone} : un autre projet ou une autre branche est ouvert`);
    }
    return isOpen;
  });
}
