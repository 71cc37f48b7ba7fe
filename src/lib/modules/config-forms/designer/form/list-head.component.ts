/*
 * Draws the title, help and origin checkbox of a list, each only if the definition asks for it. A
 * growing spacer pushes the projected content to the far end. The part being edited and the
 * property of the list go to the checkbox together.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { HelpComponent } from '#lib/config-forms/designer/fields/help.component';
import { ParentBoxComponent } from '#lib/config-forms/designer/fields/parent-box.component';
import type { EditedPart } from './edited-part';
import { followOriginList } from './follow-origin';
import type { PiecesDefinition, RecordsDefinition } from './form-definition';

/** Stands above the items of a list: its title, and behind that what adds to it. */
@Component({
  selector: 'app-list-head',
  imports: [HelpComponent, ParentBoxComponent],
  template: `
    @if (list.title) {
      <h3>{{ list.title }}</h3>
    }
    @if (list.help) {
      <app-help [text]="list.help" />
    }
    @if (list.hasParentBox) {
      <app-parent-box [part]="part" [property]="list.property" (toggled)="follow($event)" />
    }
    <span class="grow"></span>
    <ng-content />
  `,
  host: { class: 'list-head' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListHeadComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) list!: PiecesDefinition | RecordsDefinition;

  /**
   * The checkbox only reports its new state; followOriginList applies it to this list's property
   * of the part.
   */
  protected follow(isFollowing: boolean): void {
    followOriginList(this.part, this.list.property, isFollowing);
  }
}
