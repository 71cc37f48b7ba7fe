import { Directive, Input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { FormData, PageData } from '#lib/dynamic/services/context';
import type { DocumentRecord } from '#lib/storage/database/document-types';
import type { BlockDefinitionAbstract } from './block-definition-abstract';
import { ElementAbstract } from './element-abstract';

/** The base of every block component. The element host fills the inputs before the component starts. */
@Directive()
export abstract class BlockAbstract<
  Definition extends BlockDefinitionAbstract = BlockDefinitionAbstract,
> extends ElementAbstract<Definition> {
  readonly elementType = 'block';

  @Input({ required: true }) declare elementDefinition: Definition;
  @Input() pageData!: PageData;

  /** Whether the designer shows the block as the template of a list or a collection. */
  @Input() configTemplate = false;

  // Only inside a form:
  @Input() form?: FormGroup;
  @Input() formData?: FormData;
  @Input() baseDocument?: DocumentRecord;
}
