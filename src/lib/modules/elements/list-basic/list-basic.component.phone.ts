/*
 * Shows a basic list on a phone, on top of the behaviour of `ListComponent`. It names the element
 * that scrolls and turns the configured height into a CSS length for the template. `NearRows` is
 * provided here, so each list has an instance of its own.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { toLength } from '#lib/elements/framework/layout-sizes';
import { ListNoticeComponent } from '#lib/elements/list/list-notice.component';
import { ListComponent } from '#lib/elements/list/list.component';
import { NearRows } from '#lib/elements/list/near-rows';
import { RowBlockDirective } from '#lib/elements/list/row-block.directive';
import { RowCountComponent } from '#lib/elements/list/row-count.component';
import type { ListBasic } from './list-basic.definition';
import { ListBasicTemplateComponent } from './list-basic-template.component';

/** On a phone the list is a view of its own that scrolls. */
@Component({
  selector: 'app-list-basic-cmp',
  imports: [
    NgTemplateOutlet,
    ListBasicTemplateComponent,
    ListNoticeComponent,
    RowBlockDirective,
    RowCountComponent,
  ],
  providers: [NearRows],
  templateUrl: './list-basic.component.phone.html',
  styleUrls: ['../list/row-blocks.css', './list-basic.component.phone.css'],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListBasicComponent extends ListComponent<ListBasic> {
  /**
   * Gives null as long as the template has not drawn `.list-view`.
   */
  protected override getScrollArea(): Element | null {
    return this.element.querySelector('.list-view');
  }

  /**
   * A missing height becomes an empty text and not the word `null`, and a number becomes text
   * before `toLength` gets it.
   */
  protected get height(): string | null {
    return toLength(String(this.elementDefinition.height ?? ''));
  }
}
