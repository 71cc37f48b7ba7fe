/*
 * Loads rows over HTTP and hands them to a `TableData`, which does the sorting and paging. Init
 * empties the filters and sends the first request; a search sends another with the text. A good
 * answer replaces the rows and clears the failure, while a bad one only records why, so the
 * earlier rows stay.
 */
import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { ChangeDetectionStrategy, Component, ErrorHandler, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Subscription, finalize, map } from 'rxjs';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { ListNoticeComponent } from '#lib/elements/list/list-notice.component';
import { TableData, toText } from './table-data';
import type { TableRow } from './table-data';
import type { TableDefinition } from './table.definition';

/** Shows the records that an address answers, and asks it again with what the user looks for. */
@Component({
  selector: 'app-table-cmp',
  imports: [ListNoticeComponent, TranslatePipe],
  templateUrl: './table.component.html',
  styleUrl: './table.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TableComponent extends BlockAbstract<TableDefinition> implements OnInit {
  textSearch = '';
  /** The text of each column's filter. */
  tableFilters: Record<string, string> = {};
  displayFilter = false;

  protected readonly data = new TableData();
  protected readonly toText = toText;
  /**
   * A count and not a flag, since a search can start while an earlier request runs: when one of
   * two ends, 1 is still open.
   */
  protected openRequests = 0;
  /** Why the last answer is missing. What is shown comes from the one before. */
  protected failure: { key: string; status?: number } | null = null;

  protected readonly translator = inject(TextTranslatorService);
  private readonly http = inject(HttpClient);
  private readonly errorHandler = inject(ErrorHandler);
  /**
   * Holds the requests so that leaving the page cancels those still open.
   */
  private readonly requests = new Subscription();

  ngOnInit(): void {
    // Comes before the request so that each column has its filter text from the start, even
    // without an address.
    this.resetFilter();
    if (this.elementDefinition.apiUrl) {
      this.getDataSourceFromApi();
    }
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.requests.unsubscribe();
  }

  /** Asks for the rows. Whichever answer comes last is shown. */
  getDataSourceFromApi(params: Record<string, string> = {}): void {
    // Goes up before the request starts; `finalize` takes it down again on success, on failure and
    // on cancelling alike.
    this.openRequests++;
    const request = this.http
      .get<unknown>(this.elementDefinition.apiUrl ?? '', { params })
      .pipe(
        map(readRows),
        finalize(() => this.openRequests--),
      )
      .subscribe({
        next: (rows) => {
          this.failure = null;
          this.data.setRows(rows);
        },
        error: (error: unknown) => {
          this.failure = describe(error);
          // The failure is also passed to the application's error handler, as the subscription
          // would otherwise end it here.
          this.errorHandler.handleError(error);
        },
      });
    this.requests.add(request);
  }

  search(): void {
    this.getDataSourceFromApi({ search: this.textSearch });
  }

  OpenCloseFilter(): void {
    this.displayFilter = !this.displayFilter;
  }

  /** Empties the filters. The rows stay until the next search. */
  resetFilter(): void {
    // Filters are keyed by `databaseColumn`, so two columns with the same one share a single
    // filter.
    const columns = this.elementDefinition.columns.map(({ databaseColumn }) => databaseColumn);
    this.tableFilters = Object.fromEntries(columns.map((column) => [column, '']));
  }

  /**
   * Null means the table is not sorted by this column. Successive sorts by one column give
   * "ascending", "descending", then null.
   */
  protected getSortState(column: string): string | null {
    if (column !== this.data.sortColumn) {
      return null;
    }
    return this.data.isDescending ? 'descending' : 'ascending';
  }
}

function readRows(answer: unknown): TableRow[] {
  if (!Array.isArray(answer)) {
    // Thrown inside `map`, this reaches the error callback of the request like a failed call, and
    // `describe` turns it into "table_unreadable".
    throw new Error('A table takes a list of records');
  }
  // Only the list itself has been checked, not the records in it.
  return answer as TableRow[];
}

function describe(error: unknown): { key: string; status?: number } {
  if (!(error instanceof HttpErrorResponse) || error.ok) {
    return { key: 'table_unreadable' };
  }
  const { status } = error;
  // Angular reports status 0 when no response came, so 0 gives "table_unreachable", while 404
  // gives "table_refused" with its status.
  return status ? { key: 'table_refused', status } : { key: 'table_unreachable' };
}
