import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** How a synchronisation treats one table of the local database. */
@DefinitionExtends('ConfigHelper')
export class SyncTable extends ConfigHelper {
  @InheritableProperty(null)
  name!: string | null;

  /** The synchronisation of one document takes the tables that it needs, enabled or not. */
  @InheritableProperty(true)
  enabled!: boolean;

  /** The table mirrors that of the back end: it is replaced as a whole, and never sent. */
  @InheritableProperty(false)
  globalSync!: boolean;

  /** Whether full pictures are fetched, or only their thumbnails. */
  @InheritableProperty(false)
  downloadPicturesAndThumbs!: boolean;

  /** Whether a document that the back end gives no more is deleted here. */
  @InheritableProperty(false)
  deleteMissingElements!: boolean;

  // Each kind of request goes to its whole address when there is one, else to the base address of the
  // project followed by a suffix, which may be an expression.

  @InheritableProperty(null)
  pullSuffix!: string | null;

  @InheritableProperty(false)
  pullSuffixEvaluate!: boolean;

  @InheritableProperty(null)
  postSuffix!: string | null;

  @InheritableProperty(false)
  postSuffixEvaluate!: boolean;

  @InheritableProperty(null)
  putSuffix!: string | null;

  @InheritableProperty(false)
  putSuffixEvaluate!: boolean;

  @InheritableProperty(null)
  pullUrl!: string | null;

  @InheritableProperty(null)
  putUrl!: string | null;

  @InheritableProperty(null)
  postUrl!: string | null;

  override get className(): string {
    return 'SyncTable';
  }
}
