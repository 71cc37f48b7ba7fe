/*
 * Lays out a grid container as a table. On init the lists of sizes become row and column indices,
 * and the cell filter compares such an index pair with the `row` and `col` of the elements. The
 * class uses only the number of sizes, not the sizes themselves. The indices are made once for
 * each instance.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { OnInit } from '@angular/core';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { toLength } from '#lib/elements/framework/layout-sizes';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { GridContainer } from './grid-container.definition';

/** A table with a cell for each column and row. The designer drops elements into its cells. */
@Component({
  selector: 'app-grid-container-cmp',
  imports: [ElementsDirective, PlaceDirective, OrderByPipe],
  templateUrl: './grid-container.component.web.html',
  styleUrl: './grid-container.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GridContainerComponent extends BlockAbstract<GridContainer> implements OnInit {
  rowsArray: string[] = [];
  colsArray: string[] = [];

  protected readonly toLength = toLength;

  ngOnInit(): void {
    const { columns, rows } = this.elementDefinition;
    // Without either list both arrays stay empty, so there is no cell to fill.
    if (columns && rows) {
      // The indices are strings because the filter compares them strictly with the elements' own
      // strings: "*,4*,*" gives '0', '1' and '2'.
      this.rowsArray = rows.split(',').map((_, index) => String(index));
      this.colsArray = columns.split(',').map((_, index) => String(index));
    }
  }

  /** An element without a row or without a column stands in every cell. */
  protected getCellElements(
    elements: ElementDefinitionAbstract[],
    row: string,
    col: string,
  ): ElementDefinitionAbstract[] {
    // An empty string counts as lacking, but '0' is truthy and names the first row or column.
    return elements.filter(
      (element) => !element.row || !element.col || (element.row === row && element.col === col),
    );
  }
}
