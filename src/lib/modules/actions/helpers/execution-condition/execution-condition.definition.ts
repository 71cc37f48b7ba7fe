/*
 * Holds the settings of a condition on an action: a type, and the values that this type needs. It
 * evaluates nothing itself.
 */
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/**
 * The form builds its choices from these strings and compares with them to show or hide fields.
 */
export type ExecutionConditionType =
  | 'atLeastOnResultWithTagHasResult'
  | 'allResultsWithTagHaveResult'
  | 'noResultWithTagHasResult'
  | 'resultWithIdHasResult'
  | 'resultWithIdDoesntHaveResult'
  | 'resultWithIdHasResultAndComplement'
  | 'formValid'
  | 'formNotValid'
  | 'eval';

/** What must hold when an action's turn comes. */
@DefinitionExtends('ConfigHelper')
export class ExecutionCondition extends ConfigHelper {
  /**
   * With the defaults of `type` and `result` together, a condition left as it is asks for success
   * from all results with the tag.
   */
  @InheritableProperty('allResultsWithTagHaveResult')
  type!: ExecutionConditionType;

  @InheritableProperty(null)
  actionTag!: string | null;

  /**
   * The form offers it for the types that name a single action, and `actionTag` for those that
   * name a tag.
   */
  @InheritableProperty(null)
  actionId!: string | null;

  @InheritableProperty('success')
  result!: string;

  @InheritableProperty(null)
  resultComplement!: string | null;

  /** An expression for the type "eval". */
  @InheritableProperty(null)
  evalCondition!: string | null;

  override get className(): string {
    return 'ExecutionCondition';
  }
}
