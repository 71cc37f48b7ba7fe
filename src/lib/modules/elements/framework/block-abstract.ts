import { Directive } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { DocumentRecord } from '#lib/documents/document-types';
import { ElementAbstract } from './element-abstract';

/** The base of every block component. The element host sets the fields before the component starts. */
@Directive()
export abstract class BlockAbstract<
  Definition extends BlockDefinitionAbstract = BlockDefinitionAbstract,
> extends ElementAbstract<Definition> {
  readonly elementType = 'block';

  pageData!: PageData;
  /** Whether the designer shows the block as the template of a list or a collection. */
  configTemplate = false;

  // Only inside a form:
  form?: FormGroup;
  formData?: FormData;
  baseDocument?: DocumentRecord;
}
