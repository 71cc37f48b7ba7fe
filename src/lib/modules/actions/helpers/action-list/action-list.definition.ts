/*
 * Holds actions as one piece of configuration, without any logic for running them.
 */
import type { Action } from '#lib/config-forms/definitions/action';
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { ConfigPieceProperty, DefinitionExtends } from '#lib/shared/decorators/decorators';

/** The actions that run together on one occasion. */
@DefinitionExtends('ConfigHelper')
export class ActionList extends ConfigHelper {
  @ConfigPieceProperty('multi', [])
  actions!: Action[];

  /**
   * The same name under which the module provides the class.
   */
  override get className(): string {
    return 'ActionList';
  }
}
