import { AsyncPipe, NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { ListNoticeComponent } from '#lib/elements/list/list-notice.component';
import { ListComponent } from '#lib/elements/list/list.component';
import { NearRows } from '#lib/elements/list/near-rows';
import { RowBlockDirective } from '#lib/elements/list/row-block.directive';
import { RowCountComponent } from '#lib/elements/list/row-count.component';
import { ListBasicTemplateComponent } from './list-basic-template.component';
import type { ListBasic } from './list-basic.definition';

/** In a browser the list is as long as its rows, after the template that the designer edits. */
@Component({
  selector: 'app-list-basic-cmp',
  imports: [
    AsyncPipe,
    NgTemplateOutlet,
    ElementsDirective,
    PlaceDirective,
    ListBasicTemplateComponent,
    ListNoticeComponent,
    RowBlockDirective,
    RowCountComponent,
  ],
  providers: [NearRows],
  templateUrl: './list-basic.component.web.html',
  styleUrls: [
    '../framework/container.component.web.css',
    '../collection-container/collection-container.component.web.css',
    '../list/row-blocks.css',
    './list-basic.component.web.css',
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListBasicComponent extends ListComponent<ListBasic> {}
