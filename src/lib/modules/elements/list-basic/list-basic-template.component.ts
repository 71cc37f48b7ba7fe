/*
 * Binds a template, a style sheet and the directives it uses to the row of a basic list. The class
 * adds no code, so the behaviour of a row is that of `ListTemplateComponent`.
 */
import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { ListTemplateComponent } from '#lib/elements/list/list-template.component';
import { RowNameDirective } from '#lib/elements/list/row-name.directive';
import { PressDirective } from '#lib/shared/directives/press.directive';

/**
 * Without encapsulation the style sheet applies to the whole document, so its selectors can also
 * hit elements outside the row.
 */
@Component({
  selector: 'app-list-basic-template-cmp',
  imports: [ElementsDirective, PressDirective, RowNameDirective, TranslatePipe],
  templateUrl: './list-basic-template.component.html',
  styleUrl: './list-basic-template.component.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListBasicTemplateComponent extends ListTemplateComponent {}
