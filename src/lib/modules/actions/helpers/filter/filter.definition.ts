import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** A condition on the documents that a query finds: a key compared with a value. */
@DefinitionExtends('ConfigHelper')
export class Filter extends ConfigHelper {
  /** The document field to compare. */
  @InheritableProperty(null)
  key!: string | null;

  /** A key that is the same for all documents: a column expression for the database. */
  @InheritableProperty(null)
  evalKeyWithoutDocument!: string | null;

  /** An expression that gives the key's value for each `document`, which the database cannot do. */
  @InheritableProperty(null)
  evalKey!: string | null;

  /** "_notNull" asks for any present value. */
  @InheritableProperty(null)
  value!: unknown;

  /** An expression that gives one value for all documents. */
  @InheritableProperty(null)
  evalValueWithoutDocument!: string | null;

  /** An expression that gives the value for each `document`, which the database cannot do. */
  @InheritableProperty(null)
  evalValue!: string | null;

  /** The value is a `LIKE` pattern, such as "%roof%"; with `evalKey` or `evalValue` a part. */
  @InheritableProperty(null)
  valueAsLike!: boolean | null;

  override get className(): string {
    return 'Filter';
  }
}
