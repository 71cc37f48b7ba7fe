import { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** A page whose elements stand one under the other. */
@DefinitionExtends('PageBaseDefinition')
export class PageBasic extends PageBaseDefinition {
  constructor() {
    super();
    this.pageType = 'PageBasic';
  }

  override get className(): string {
    return 'PageBasic';
  }
}
