import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import {
  DefinitionExtends,
  InheritableProperty,
  SimpleProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

export interface TableColumn {
  /** Heads the column, and names its filter. */
  label: string;
  /** The member of a row that the column shows. */
  databaseColumn: string;
}

/** Shows what an address answers: a list of records. */
@DefinitionExtends('BlockDefinitionAbstract')
export class TableDefinition extends BlockDefinitionAbstract {
  @SimpleProperty([])
  columns!: TableColumn[];

  /** Whether one text can be searched in all columns. */
  @InheritableProperty(false)
  fastSearch!: boolean;

  /** Whether each column can be filtered. */
  @InheritableProperty(false)
  filterSearch!: boolean;

  @InheritableProperty(null)
  apiUrl!: string | null;

  @StyleValue()
  @InheritableProperty(null)
  style!: string | null;

  override get className(): string {
    return 'TableDefinition';
  }
}
