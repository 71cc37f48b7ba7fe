import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import type { Sort } from '#lib/actions/helpers/sort/sort.definition';
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';

/** The rows of a local table that are the items of a drop-down. */
@DefinitionExtends('ConfigHelper')
export class DDDatabaseConfig extends ConfigHelper {
  @InheritableProperty(null)
  database!: string;

  /** The column that holds the value of an item: the back end's key, the local id or another one. */
  @InheritableProperty('APIKey')
  valueFieldType!: 'APIKey' | 'LocalKey' | 'Custom';

  /** The column for "Custom". */
  @InheritableProperty(null)
  valueFieldCustom!: string | null;

  /** The column that names an item. */
  @InheritableProperty(null)
  labelField!: string;

  /** The column in which the typed text is looked for. */
  @InheritableProperty(null)
  filterField!: string | null;

  @ConfigPieceProperty('multi', [])
  filters!: Filter[];

  @ConfigPieceProperty('multi', [])
  sort!: Sort[];

  override get className(): string {
    return 'DDDatabaseConfig';
  }
}
