import { concatMap, defer, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { EvalService } from '#lib/dynamic/services/eval.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

/** Builds addresses of the project's back end. */
export class SyncHelper {
  /** Emits the address when there is one, else the base address followed by the suffix or by its value. */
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
        if (evaluate) {
          return this.evaluateSuffix(suffix ?? '', context).pipe(map((value) => baseUrl + value));
        }
        if (!baseUrl && !suffix) {
          throw new Error('at least baseUrl or suffix should be defined');
        }
        return of(baseUrl + (suffix ?? ''));
      }),
    );
  }

  /** Documents must not go to an address that ends in the text of a failure. */
  private static evaluateSuffix(suffix: string, context: object): Observable<unknown> {
    const evalService = StaticServiceAccessor.getService<EvalService>('evalService');
    const value = evalService.evaluate(suffix, context);
    if (!value) {
      throw new Error(`The address suffix "${suffix}" cannot be evaluated`);
    }
    return value;
  }
}
