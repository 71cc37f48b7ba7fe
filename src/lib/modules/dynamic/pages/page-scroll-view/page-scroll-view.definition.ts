import { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** A page whose elements stand one under the other and scroll. */
@DefinitionExtends('PageBaseDefinition')
export class PageScrollView extends PageBaseDefinition {
  constructor() {
    super();
    this.pageType = 'PageScrollView';
  }

  override get className(): string {
    return 'PageScrollView';
  }
}
