import { concatMap, map, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import type { NamedServices } from '#lib/shared/named-services/named-services';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';

/** Writes a value into a document before it is stored. */
@DefinitionExtends('ConfigHelper')
export class ManageData extends ConfigHelper {
  /** The dotted path of the place to write, beginning with a name of the scope. */
  @InheritableProperty(null)
  evalKey!: string | null;

  /** The value to write, unless `evalValue` gives it. */
  @InheritableProperty(null)
  value!: string | null;

  @InheritableProperty(null)
  evalValue!: string | null;

  /** An expression that must give a true value for anything to be written. */
  @InheritableProperty(null)
  condition!: string | null;

  /** Whether the piece applies to edited documents too, not only to new ones. */
  @InheritableProperty(null)
  doOnUpdate!: boolean | null;

  /** Applies the piece to the records of the scope, and emits a report when that is done. */
  manageData(scope: Record<string, unknown>): Observable<ActionReport> {
    return this.holds(scope).pipe(
      concatMap((holds) => (holds ? this.write(scope) : of(null))),
      map(() => new ActionReport({ action: this, result: 'success' })),
    );
  }

  override get className(): string {
    return 'ManageData';
  }

  private holds(scope: Record<string, unknown>): Observable<boolean> {
    if (!this.condition) {
      return of(true);
    }
    const values = this.evalService.evaluate(this.condition, scope);
    if (!values) {
      console.error('Error in evluation, cannot evaluate condition', this.condition);
      return of(false);
    }
    return values.pipe(map(Boolean));
  }

  private write(scope: Record<string, unknown>): Observable<unknown> {
    const values = this.getValues(scope);
    // The text of a failed expression has no place in a document. The expression service logs it.
    return values
      ? values.pipe(
          tap((value) =>
            TypedSecrets.follow(
              this.evalValue ?? '',
              value,
              (this.evalKey ?? '').split('.').pop() ?? '',
            ),
          ),
          concatMap((value) => this.evalService.setValue(this.evalKey ?? '', value, scope)),
        )
      : of(null);
  }

  /** The values to write, or null when their expression fails. */
  private getValues(scope: Record<string, unknown>): Observable<unknown> | null {
    if (this.evalValue) {
      return this.evalService.evaluate(this.evalValue, scope);
    }
    if (!this.value) {
      throw new Error(`No value to write to "${this.evalKey}": set value or evalValue`);
    }
    return of(this.value);
  }

  private get evalService(): NamedServices['evalService'] {
    return this.getService('evalService');
  }
}
