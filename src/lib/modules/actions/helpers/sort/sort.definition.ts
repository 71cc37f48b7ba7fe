import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** One sort key of a list of documents. */
@DefinitionExtends('ConfigHelper')
export class Sort extends ConfigHelper {
  /** The column by which the database orders. */
  @InheritableProperty(null)
  key!: string | null;

  /** An expression that gives the value by which rows are sorted, the row being `pageData.document`. */
  @InheritableProperty(null)
  evalKey!: string | null;

  @InheritableProperty(null)
  order!: 'asc' | 'desc' | null;

  override get className(): string {
    return 'Sort';
  }
}
