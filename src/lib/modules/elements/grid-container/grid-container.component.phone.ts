import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { OnInit } from '@angular/core';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { toGridTracks, toLength } from '#lib/elements/framework/layout-sizes';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import type { GridContainer } from './grid-container.definition';

/** The elements that share a place in the grid, one under the other. */
interface Cell {
  col: string | null;
  row: string | null;
  colSpan: string | null;
  rowSpan: string | null;
  elements: ElementDefinitionAbstract[];
}

/** A grid with a cell for each place that its elements name. */
@Component({
  selector: 'app-grid-container-cmp',
  imports: [ElementsDirective],
  templateUrl: './grid-container.component.phone.html',
  styleUrl: './grid-container.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GridContainerComponent extends BlockAbstract<GridContainer> implements OnInit {
  cells: Cell[] = [];

  protected readonly toLength = toLength;
  protected readonly toGridTracks = toGridTracks;

  ngOnInit(): void {
    for (const element of this.elementDefinition.elements) {
      const { col, row, colSpan, rowSpan } = element;
      const cell = this.cells.find((each) => each.col === col && each.row === row);
      if (!cell) {
        this.cells.push({ col, row, colSpan, rowSpan, elements: [element] });
        continue;
      }
      if (colSpan && cell.colSpan && colSpan !== cell.colSpan) {
        throw new Error('All elements on same cell must have same colSpan value');
      }
      if (rowSpan && cell.rowSpan && rowSpan !== cell.rowSpan) {
        throw new Error('All elements on same cell must have same rowSpan value');
      }
      cell.elements.push(element);
    }
  }

  /** Style sheets count the lines of a grid from one, configurations its cells from zero. */
  protected toGridLines(start: string | null, span: string | null): string {
    return `${start ? Number(start) + 1 : 'auto'} / span ${span || 1}`;
  }
}
