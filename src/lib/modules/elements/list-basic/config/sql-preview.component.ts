/*
 * Offers a button that opens a dialog with the SQL for the table of the edited list. A press reads
 * the table name from the form, has `PureSQLService` build the statement, and writes the
 * parameters into its text. If that fails, the message of the error is shown as a notice.
 */
import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { PureSQLService } from '#lib/storage/database/pure-sql.service';

/** Shows the statement that reads the table of a list, without its filters and sorts. */
@Component({
  selector: 'app-sql-preview',
  template: `<button class="btn" type="button" (click)="show()">SQL Query</button>`,
  host: { class: 'row' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SqlPreviewComponent {
  @Input({ required: true }) part!: EditedPart;

  private readonly pureSQL = inject(PureSQLService);
  private readonly notices = inject(NoticesService);

  protected show(): void {
    // Without the fallback, a list that has no table yet would ask for one called `null` or
    // `undefined`.
    const table = String(this.part.read('database') ?? '');
    const query = { table, withRelations: true, includeDeleted: false };
    // Each `replace` fills the first `?` that is left, so values go in from left to right: `a = ?
    // AND b = ?` with 1 and 2 reads `a = 1 AND b = 2`.
    this.pureSQL.getFilterDocumentsSQL(query, { sqlFilters: [], loopFilters: [] }).subscribe({
      next: ({ sql, parameters = [] }) => {
        // The dialog is for reading: the values stand in their places.
        const message = parameters.reduce<string>(
          (text, value) => text.replace('?', String(value)),
          sql,
        );
        this.notices.ask({ title: 'SQL Query', message, width: '1000px' }).subscribe();
      },
      error: (failure: unknown) => this.notices.show((failure as Error).message),
    });
  }
}
