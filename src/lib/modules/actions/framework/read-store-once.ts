import { defer, isObservable, take } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { AccessStoreService } from '#lib/storage/store/access-store.service';

/**
 * Evaluates an expression for an action, which ends when the stream of the expression does. Those of the store never
 * end, so they give what it holds now. Whoever follows one within the expression goes on to do so.
 */
export function readStoreOnce<Values>(
  bindings: object,
  evaluate: (scope: object) => Values,
): Values {
  let isEvaluated = false;
  const store = StaticServiceAccessor.getService('accessStoreService');
  const getData = (...request: Parameters<AccessStoreService['getData']>): unknown => {
    const values = store.getData(...request);
    return isObservable(values)
      ? defer(() => (isEvaluated ? values.pipe(take(1)) : values))
      : values;
  };
  const accessStoreService = Object.create(store, { getData: { value: getData } }) as object;
  try {
    return evaluate({ ...bindings, accessStoreService });
  } finally {
    isEvaluated = true;
  }
}
