/*
 * Shows the records of a property as rows, with one of them open at most. Records are told apart
 * by identity, as no id is used here. Adding and removing both write a new array to the edited
 * part, and the getter reads the list from there again.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  Input,
  inject,
} from '@angular/core';
import type { TemplateRef } from '@angular/core';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import type { EditedPart } from './edited-part';
import { focusNewRow } from './focus-new-row';
import type { RecordsDefinition } from './form-definition';
import { ListHeadComponent } from './list-head.component';
import { ListItemComponent } from './list-item.component';
import type { FormBody } from './list-item.component';

/** Lists the plain records of a property. */
@Component({
  selector: 'app-record-list',
  imports: [ListHeadComponent, ListItemComponent, RemoveButtonComponent],
  templateUrl: './record-list.component.html',
  host: { class: 'list' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RecordListComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) list!: RecordsDefinition;
  @Input({ required: true }) body!: TemplateRef<FormBody>;

  /**
   * Holds the record itself, so it matches a row only as long as the list contains this very
   * object.
   */
  protected opened?: object;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly injector = inject(Injector);

  protected add(): void {
    // The same object is marked as open and put in the list, so the new row opens at once.
    this.opened = this.list.createRecord();
    this.write([...this.records, this.opened]);
    focusNewRow(this.host.nativeElement, this.injector);
  }

  protected describe(record: object): string {
    return this.list.describe ? this.part.part(record).ask(this.list.describe) : '';
  }

  protected remove(record: object): void {
    // Of two records with equal contents, only the one that was passed goes.
    this.write(this.records.filter((each) => each !== record));
  }

  protected get records(): readonly object[] {
    return this.part.readList(this.list.property);
  }

  private write(records: readonly object[]): void {
    this.part.write(this.list.property, records);
  }
}
