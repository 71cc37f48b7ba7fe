import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { expressionLibraries } from './expression-libraries';
import { runExpression } from './run-expression';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    evalService: EvalService;
  }
}

/** Evaluates the expressions of a configuration, which are JavaScript. */
@Injectable({ providedIn: 'root' })
export class EvalService {
  private readonly accessStoreService = inject(AccessStoreService);
  private readonly updateStoreService = inject(UpdateStoreService);
  private readonly transferService = inject(TransferService);
  private readonly translateService = inject(TranslateService);

  private readonly translateBinding = this.translate(this.translateService);
  private readonly extraFunctions = {
    extractPictureNameFromThumbName: this.extractPictureNameFromThumbName,
  };

  /**
   * Emits the value of the expression, or answers the stream that the expression gave.
   * An expression that fails has the value "Error in evaluation".
   */
  getValue<Value = unknown>(expression: string, bindings: object = {}): Observable<Value> {
    return this.evaluate<Value>(expression, bindings) ?? of('Error in evaluation' as Value);
  }

  /** Like `getValue`, but answers null when the expression fails. */
  evaluate<Value = unknown>(expression: string, bindings: object = {}): Observable<Value> | null {
    if (!expression) {
      console.log('no eval string !');
      return of('' as Value);
    }
    const outerExpression = TypedSecrets.runningExpression;
    TypedSecrets.runningExpression = expression;
    try {
      return toStream<Value>(
        runExpression(`return ${expression}`, this.getScope(expression, bindings)),
      );
    } catch (error) {
      // The bindings' values stay out of the log: they hold what the user typed.
      console.error(`ERROR IN EVALUATION of ${expression} error : ${error}`, Object.keys(bindings));
      return null;
    } finally {
      TypedSecrets.runningExpression = outerExpression;
    }
  }

  /**
   * Writes the value at a dotted path, which begins with `updateStoreService` or the name of a binding.
   * Missing records on the way are made. A path that ends in a call is called, with `_value` bound.
   */
  setValue(path: string, value: unknown, bindings: object = {}): Observable<unknown> {
    const segments = path.split('.');
    if (segments.length < 2) {
      return throwError(() => new Error(`Cannot write to "${path}": the path has to hold a dot`));
    }
    const scope = {
      updateStoreService: this.updateStoreService,
      ...bindings,
      _value: value,
    };
    for (let length = 2; length < segments.length; length++) {
      const record = segments.slice(0, length).join('.');
      runExpression(`if (!${record}) ${record} = {};`, scope);
    }
    const lastSegment = segments[segments.length - 1];
    const isCall = lastSegment.includes('(') && lastSegment.includes(')');
    const result = runExpression(`return ${path}${isCall ? '' : ' = _value'};`, scope);
    if (isStream(result)) {
      console.log(`${path} gave a stream already`);
    }
    return toStream(result);
  }

  /** Makes a function that gives the text of a translation key, as far as the texts are there already. */
  translate(translateService: TranslateService): (key?: string | null) => string {
    // Others than those of the project may still be on their way, and an expression can't wait for them.
    // A document may hold anything in the place of a key.
    return (key) => (key?.length ? (translateService.instant(key) as string) : '');
  }

  /** The name of the picture that a thumbnail such as "roof_thumb.png" belongs to. */
  extractPictureNameFromThumbName(name: string): string {
    return name.slice(0, -'_thumb.png'.length) + name.slice(-'.png'.length);
  }

  /** Made for each condition at each letter that is typed. What follows a spread would be copied once more, slowly. */
  private getScope(expression: string, bindings: object): Record<string, unknown> {
    return {
      accessStoreService: this.accessStoreService,
      updateStoreService: this.updateStoreService,
      transferService: this.transferService,
      translate: this.translateBinding,
      extraFunctions: this.extraFunctions,
      StaticDecoder,
      __codeVersion__: StaticConfig.jsCodeVersion,
      __configVersionId__: StaticConfig.config.configVersion?.configCommitId ?? 'unknow',
      // Asking the platform takes time, so only expressions that want to know pay for it.
      __internetConnectionType__: expression.includes('__internetConnectionType__')
        ? NsDependencies.getConnectionType()
        : undefined,
      __currentLanguage__: this.translateService.getCurrentLang(),
      __device__: Config.IS_WEB ? 'web' : 'mobile',
      ...expressionLibraries,
      ...bindings,
    };
  }
}

function toStream<Value>(value: unknown): Observable<Value> {
  return isStream<Value>(value) ? value : of(value as Value);
}

function isStream<Value>(value: unknown): value is Observable<Value> {
  return typeof (value as Observable<Value> | null | undefined)?.pipe === 'function';
}
