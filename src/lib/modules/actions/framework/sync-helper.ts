import { concatMap, defer, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

/** What the expression service gives in place of a value. */
const FAILED_EXPRESSION = 'Error in evaluation';

/** Neither the project nor the piece says where to send a request. */
export class MissingAddress extends Error {
  constructor() {
    super('at least baseUrl or suffix should be defined');
  }
}

/** Builds addresses of the project's back end. */
export class SyncHelper {
  /**
   * Emits the address when there is one, else the base address followed by the suffix or by its value.
   * Fails when an expression gives none: documents must not go to an address that ends in "undefined".
   */
  static getUrlWithSuffix(
    url: string | null,
    suffix: string | null,
    evaluate: boolean | null,
    context: object,
  ): Observable<string> {
    if (url) {
      return of(url);
    }
    return defer(() => StaticConfig.apiBaseUrl).pipe(
      concatMap((baseUrl) => {
        if (baseUrl === FAILED_EXPRESSION) {
          throw new Error('The base address of the back end cannot be evaluated');
        }
        if (evaluate) {
          return this.evaluateSuffix(suffix ?? '', context).pipe(map((value) => baseUrl + value));
        }
        if (!baseUrl && !suffix) {
          throw new MissingAddress();
        }
        return of(baseUrl + (suffix ?? ''));
      }),
    );
  }

  private static evaluateSuffix(suffix: string, context: object): Observable<unknown> {
    const evalService = StaticServiceAccessor.getService('evalService');
    const fail = () => {
      throw new Error(`The address suffix "${suffix}" cannot be evaluated`);
    };
    const values = evalService.evaluate(suffix, context) ?? fail();
    return values.pipe(map((value) => value ?? fail()));
  }
}
