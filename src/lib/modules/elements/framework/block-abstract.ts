import { Directive } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { DocumentRecord } from '#lib/documents/document-types';
import { ElementAbstract } from './element-abstract';
import type { Place } from './place';

/** The base of every block component. The element host hands over its place before it starts. */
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

  /** Where the elements inside stand. */
  protected inside!: Place;

  /** Takes over what surrounds the block. */
  takePlace(place: Place): void {
    this.pageData = place.pageData;
    this.configTemplate = place.configTemplate ?? false;
    this.form = place.form ?? this.form;
    this.formData = place.formData ?? this.formData;
    this.baseDocument = place.baseDocument ?? this.baseDocument;
    this.inside = place;
  }
}
