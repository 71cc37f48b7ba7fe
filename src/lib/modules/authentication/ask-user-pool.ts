import { Observable, concatMap, defer, forkJoin, map, of } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { currentValue } from '#lib/shared/utils/current-value';
import type { SignInCallback } from './aws.service.common';
import type { AwsService } from './aws.service';
import type { ChosenPassword } from './password-questions';

/**
 * Has the project's user pool change a password with the values of these expressions, and emits whether it
 * did. An expression that fails has no value that could be meant, so nothing is sent then.
 */
export function askUserPool(
  expressions: (string | null)[],
  ask: (signIn: AwsService, texts: string[], callback: SignInCallback<ChosenPassword>) => void,
): Observable<boolean> {
  return defer(() => {
    const evalService = StaticServiceAccessor.getService('evalService');
    const values = expressions.map((text) => evalService.evaluate<string>(text ?? ''));
    if (!values.every((value) => value !== null)) {
      return of(false);
    }
    return forkJoin(values.map((value) => value.pipe(currentValue()))).pipe(
      concatMap(
        (texts) =>
          new Observable<ChosenPassword | null>((subscriber) => {
            const signIn = StaticServiceAccessor.getService('awsService');
            signIn.setResourceIdentifies(StaticConfig.globalConfigDecoded.cognitoIdentity);
            ask(signIn, texts, (_failure, chosen) => {
              subscriber.next(chosen);
              subscriber.complete();
            });
          }),
      ),
      concatMap((chosen) =>
        chosen
          ? StaticServiceAccessor.getService('authenticationService')
              .changePassword(chosen)
              .pipe(map(() => true))
          : of(false),
      ),
    );
  });
}
