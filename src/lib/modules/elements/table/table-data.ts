export type TableRow = Record<string, unknown>;

const collator = new Intl.Collator(undefined, { numeric: true });

/** The rows of a table as the user goes through them: in order, and page by page. */
export class TableData {
  pageSize = 10;
  /** The column by which the rows are sorted; those of the answer keep their order without one. */
  sortColumn: string | null = null;
  isDescending = false;

  private allRows: TableRow[] = [];
  private sortedRows: TableRow[] = [];
  private firstIndex = 0;

  /** The rows of the page. */
  get page(): TableRow[] {
    return this.sortedRows.slice(this.firstIndex, this.firstIndex + this.pageSize);
  }

  get count(): number {
    return this.allRows.length;
  }

  /** The place of the page's first row, counted from 1. */
  get first(): number {
    return this.count && this.firstIndex + 1;
  }

  get last(): number {
    return Math.min(this.firstIndex + this.pageSize, this.count);
  }

  /** Begins again at the first page. */
  setRows(rows: TableRow[]): void {
    this.allRows = rows;
    this.firstIndex = 0;
    this.sort();
  }

  /** Sorts by the column, then the other way round, then no more. */
  sortBy(column: string): void {
    const isSorted = column === this.sortColumn;
    this.sortColumn = isSorted && this.isDescending ? null : column;
    this.isDescending = isSorted && !this.isDescending;
    this.sort();
  }

  /** Keeps the first row in view. */
  setPageSize(pageSize: number): void {
    this.pageSize = pageSize;
    this.goTo(this.firstIndex);
  }

  /** Shows the page that holds the row at the index, or the nearest one. */
  goTo(index: number): void {
    const row = Math.max(0, Math.min(index, this.count - 1));
    this.firstIndex = row - (row % this.pageSize);
  }

  private sort(): void {
    const { sortColumn, isDescending } = this;
    this.sortedRows = [...this.allRows];
    if (sortColumn !== null) {
      const direction = isDescending ? -1 : 1;
      this.sortedRows.sort((one, other) => direction * compare(one[sortColumn], other[sortColumn]));
    }
  }
}

function compare(value: unknown, other: unknown): number {
  return typeof value === 'number' && typeof other === 'number'
    ? value - other
    : collator.compare(toText(value), toText(other));
}

/** A value as a cell shows it. */
export function toText(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}
