import { Injectable, inject } from '@angular/core';
import { concatMap, from, map, of, reduce, switchMap, take, takeWhile } from 'rxjs';
import type { Observable } from 'rxjs';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { EvalService } from './eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

/** Where one side of a condition comes from. */
export interface ValueSource {
  type: 'simple_value' | 'eval_value' | 'entity_field';
  /** The value itself, or an expression. */
  value: unknown;
  /** For "eval_value": the table in which the expression's result is the local id of a document. */
  thenSearchDatabase?: string;
  /** The expression on that document. */
  thenFindField?: string;
  /** For "entity_field": the table in which the data's `documentId` is a local id. */
  database?: string;
}

export interface Condition {
  test: string;
  elementA: ValueSource[];
  elementB: ValueSource[];
}

type Data = Record<string, unknown>;

/** Decides conditions of two values and an operator. Nothing calls it yet. */
@Injectable({ providedIn: 'root' })
export class ConditionService {
  private readonly transferService = inject(TransferService);
  private readonly evalService = inject(EvalService);
  private readonly accessStoreService = inject(AccessStoreService);

  /** In the mode "or" one condition has to hold, in any other mode all. */
  checkCondition(
    conditions: Condition | Condition[],
    data: Data,
    mode?: string,
  ): Observable<boolean> {
    if (!Array.isArray(conditions)) {
      return this.executeCondition(conditions, data, data);
    }
    // The first condition that decides is the last one to be looked at.
    const isDecisive = mode === 'or';
    return from(conditions).pipe(
      concatMap((condition) => this.executeCondition(condition, data, data).pipe(take(1))),
      takeWhile((holds) => holds !== isDecisive, true),
      reduce((_, holds) => holds, !isDecisive),
    );
  }

  executeCondition(
    { test, elementA, elementB }: Condition,
    entity: Data,
    pageData: Data,
  ): Observable<boolean> {
    return this.affectValue(elementA, entity, pageData).pipe(
      switchMap((left) =>
        this.affectValue(elementB, entity, pageData).pipe(
          map((right) => this.applyTest(test, left, right)),
        ),
      ),
    );
  }

  /** Emits what the first source of a known type gives; without one, nothing but undefined. */
  affectValue(sources: ValueSource[], entity: Data, pageData: Data): Observable<unknown> {
    const types: unknown[] = ['simple_value', 'eval_value', 'entity_field'];
    const source = sources.find(({ type }) => types.includes(type));
    switch (source?.type) {
      case 'simple_value':
        return of(
          source.value === 'undefined' || source.value === 'null' ? undefined : source.value,
        );
      case 'eval_value':
        return this.getEvaluatedValue(source, pageData);
      case 'entity_field':
        return this.getEntityField(source, entity, pageData);
      default:
        return of(undefined);
    }
  }

  /** A switch equals its text; apart from that, nothing is converted to be equal. */
  applyTest(test: string, left: unknown, right: unknown): boolean {
    const [one, other] = [left, right].map((value) =>
      typeof value === 'boolean' ? String(value) : value,
    ) as string[];
    switch (test) {
      case '==':
      case '===':
        return one === other;
      case '!=':
      case '!==':
        return one !== other;
      case '>=':
        return one >= other;
      case '>':
        return one > other;
      case '<=':
        return one <= other;
      case '<':
        return one < other;
      default:
        return false;
    }
  }

  private getEvaluatedValue(source: ValueSource, pageData: Data): Observable<unknown> {
    const { value, thenSearchDatabase, thenFindField } = source;
    const found = this.evaluate(value, { pageData });
    return thenSearchDatabase
      ? found.pipe(
          switchMap((id) => this.findDocument(thenSearchDatabase, id)),
          switchMap((entity) => this.evaluate(thenFindField, { entity, pageData })),
        )
      : found;
  }

  private getEntityField(source: ValueSource, data: Data, pageData: Data): Observable<unknown> {
    const entities = source.database
      ? this.findDocument(source.database, data.documentId)
      : of(data);
    return entities.pipe(switchMap((entity) => this.evaluate(source.value, { entity, pageData })));
  }

  private evaluate(expression: unknown, bindings: object): Observable<unknown> {
    const { transferService } = this;
    return this.evalService.getValue(String(expression ?? ''), { ...bindings, transferService });
  }

  private findDocument(table: string, id: unknown): Observable<unknown> {
    return this.accessStoreService.getDocument(table, [{ key: 'xxx_id', value: id }], {}, true);
  }
}
