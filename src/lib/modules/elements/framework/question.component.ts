import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import type { Observable } from 'rxjs';
import type { FormData, PageData } from '#lib/dynamic/services/context';
import type { DocumentRecord } from '#lib/storage/database/document-types';
import type { ElementDefinitionAbstract } from './element-definition-abstract';

/** Shows a question in its form. */
@Component({
  selector: 'app-question',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionComponent {
  @Input({ required: true }) question!: ElementDefinitionAbstract;
  /** Whether the question's condition holds. */
  @Input({ required: true }) displayObs!: Observable<unknown>;
  @Input() level!: number;
  @Input() pageData?: PageData;
  @Input() levelForm?: FormGroup;
  @Input() questionForm?: AbstractControl | null;
  @Input() formData?: FormData;
  @Input() baseDocument?: DocumentRecord;
}
