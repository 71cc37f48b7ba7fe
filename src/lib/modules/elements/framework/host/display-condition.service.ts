import { ErrorHandler, Injectable, NgZone, inject } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { EMPTY, catchError, map, merge, of, skip, startWith, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import type { Place } from '#lib/elements/framework/place';
import { Config } from '#lib/shared/config';
import { ConditionRounds, followActs } from './condition-rounds';

/** An element where it stands, which its condition can name. */
interface PlacedElement {
  readonly elementDefinition: ElementDefinitionAbstract;
  readonly place: Place;
  readonly questionForm: AbstractControl | null;
}

/** Evaluates the conditions of elements. */
@Injectable({ providedIn: 'root' })
export class DisplayConditionService {
  private readonly evalService = inject(EvalService);
  private readonly transferService = inject(TransferService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly endless = new WeakSet<ElementDefinitionAbstract>();

  constructor() {
    inject(NgZone).runOutsideAngular(followActs);
  }

  /**
   * Emits what the condition gives, now and whenever the element asks for it again. Never ends. One that
   * would never come to rest shows its element until the user goes on.
   */
  watch(element: PlacedElement): Observable<unknown> {
    const rounds = new ConditionRounds();
    return merge(...this.getTriggers(element)).pipe(
      startWith(null),
      switchMap(() => {
        if (rounds.areEndless) {
          this.tellEndless(element.elementDefinition);
          return of(true);
        }
        return this.evaluate(element).pipe(
          map((display, index) => {
            if (index === 0) {
              rounds.note(display);
            }
            return display;
          }),
        );
      }),
    );
  }

  private tellEndless(element: ElementDefinitionAbstract): void {
    if (!this.endless.has(element)) {
      this.endless.add(element);
      const { id, dynamicCondition } = element;
      const message = `The condition of ${id} changes its own answer: ${dynamicCondition}`;
      this.errorHandler.handleError(new Error(message));
    }
  }

  private getTriggers(element: PlacedElement): Observable<unknown>[] {
    const triggers: Observable<unknown>[] = [];
    if (Config.IS_WEB) {
      // The stream begins with the present state, which is no change.
      triggers.push(ConfigParametersService.state.pipe(skip(1)));
    }
    if (!element.elementDefinition.checkConditionOnlyOnce) {
      triggers.push(this.transferService.dynamicEvents);
      if (element.place.form) {
        triggers.push(element.place.form.root.valueChanges);
      }
    }
    return triggers;
  }

  private evaluate({
    elementDefinition,
    place: { pageData, form },
    questionForm,
  }: PlacedElement): Observable<unknown> {
    const bindings = { pageData, globalForm: form?.root ?? null, questionForm };
    return this.evalService.getValue(elementDefinition.dynamicCondition ?? '', bindings).pipe(
      // What it gave last holds until it is asked for again.
      catchError((error: unknown) => {
        this.errorHandler.handleError(error);
        return EMPTY;
      }),
    );
  }
}
