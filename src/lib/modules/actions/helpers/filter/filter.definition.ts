import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** A condition on the documents that a query finds: a key compared with a value. */
@DefinitionExtends('ConfigHelper')
export class Filter extends ConfigHelper {
  /** The document field to compare. */
  @InheritableProperty()
  key!: string | null;

  /** A key that is the same for all documents: a column expression for the database. */
  @InheritableProperty()
  evalKeyWithoutDocument!: string | null;

  /** An expression that gives the key's value for each `document`, which the database cannot do. */
  @InheritableProperty()
  evalKey!: string | null;

  /** "_notNull" asks for any present value. */
  @InheritableProperty()
  value!: unknown;

  /** An expression that gives one value for all documents. */
  @InheritableProperty()
  evalValueWithoutDocument!: string | null;

  /** An expression that gives the value for each `document`, which the database cannot do. */
  @InheritableProperty()
  evalValue!: string | null;

  /** Compares by containment, ignoring case, instead of equality. */
  @InheritableProperty()
  valueAsLike!: boolean | null;

  override get className(): string {
    return 'Filter';
  }
}
