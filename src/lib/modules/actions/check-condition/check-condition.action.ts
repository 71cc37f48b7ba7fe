/*
 * Evaluates one condition, chosen by type, and turns the answer into a single report. The lookup
 * of a document and the expression give a boolean, while the two user checks give a result with a
 * complement that says more. An expression that fails or emits nothing counts as false, so the run
 * gets an error report instead of a broken stream.
 */
import { catchError, defaultIfEmpty, map, of, switchMap, take } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import type { UserCheckResult } from '#lib/authentication/user-check';
import { USER_CHECK } from '#lib/authentication/user-check-on-demand';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';
import { SyncHelper } from '#lib/actions/framework/sync-helper';

/** Tests a condition, so that later actions can depend on its result. */
@DefinitionExtends('Action')
export class CheckCondition extends Action {
  /**
   * There is no default that works: null ends in the error that check throws.
   */
  @InheritableProperty(null)
  type!:
    'documentExist' | 'evalValue' | 'UserAuthenticatedBasic' | 'UserAuthenticatedCognito' | null;

  /** The table that "documentExist" looks into. */
  @InheritableProperty(null)
  databaseName!: string | null;

  /** The expressions that give the credentials of a user. */
  @InheritableProperty(null)
  username!: string | null;

  @InheritableProperty(null)
  password!: string | null;

  /** What "UserAuthenticatedBasic" asks for; without it, the project's back end and the suffix. */
  @InheritableProperty(null)
  checkUrl!: string | null;

  /**
   * Joined to checkUrl by SyncHelper, and read for "UserAuthenticatedBasic" only.
   */
  @InheritableProperty(null)
  checkUrlSuffix!: string | null;

  /** The expression to test. */
  @InheritableProperty('')
  evalValue!: string;

  /** What the document of "documentExist" has to match. */
  @ConfigPieceProperty('multi', [])
  filters!: Filter[];

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return this.check(context).pipe(
      map((found) => {
        // A boolean is spread into the shape that a user check has already: true becomes "success"
        // with an empty complement. A user check keeps its own, such as "offline-success".
        const { result, resultComplement } =
          typeof found === 'object'
            ? found
            : { result: found ? 'success' : 'error', resultComplement: '' };
        return new ActionReport({ action: this, result, resultComplement });
      }),
    );
  }

  override get className(): string {
    return 'CheckCondition';
  }

  private check(context: Context): Observable<boolean | UserCheckResult> {
    switch (this.type) {
      case 'documentExist':
        return this.findDocument();
      case 'evalValue':
        return this.executeEvalValue(context);
      case 'UserAuthenticatedBasic':
      case 'UserAuthenticatedCognito':
        return this.checkUser(context);
      default:
        // This is thrown while execute is being called, before there is an Observable, so a
        // catchError on the returned stream would not see it.
        throw new Error(`CheckCondition cannot have the type "${this.type as unknown as string}"`);
    }
  }

  private findDocument(): Observable<boolean> {
    return this.getService('accessStoreService')
      .getDocument(this.databaseName ?? '', this.filters, {}, false)
      .pipe(map(Boolean));
  }

  private executeEvalValue(context: Context): Observable<boolean> {
    const value = this.getService('evalService').evaluate(this.evalValue, context);
    // Without an Observable from the expression the answer is false. take(1) ends streams that
    // would go on, so 1 followed by 0 gives true. defaultIfEmpty is needed for a stream that ends
    // without a value, since no report would come otherwise. catchError comes last and turns a
    // failure into false.
    return (value ?? of(false)).pipe(
      take(1),
      map(Boolean),
      defaultIfEmpty(false),
      catchError((error: unknown) => {
        console.error('error during executeEvalValue', error);
        return of(false);
      }),
    );
  }

  private checkUser(context: Context): Observable<UserCheckResult> {
    // The class for user checks is fetched when a check runs, so configurations without one need
    // not load it.
    return USER_CHECK.get().pipe(
      switchMap((UserCheck) => {
        // These are still expressions, not their values. A missing one is passed as an empty
        // string.
        const check = new UserCheck(this.username ?? '', this.password ?? '');
        // Only the two user types get here, so whatever is not Cognito is Basic, and only Basic
        // needs a URL.
        return this.type === 'UserAuthenticatedCognito'
          ? check.checkCloud(context)
          : check.checkBasic(
              SyncHelper.getUrlWithSuffix(this.checkUrl, this.checkUrlSuffix, false, context),
            );
      }),
    );
  }
}
