/*
 * Edits the database part of the project's settings: its name, its tables and its migrations, one
 * of which is open at a time. Values are read from the part that `manager` looks up, and most
 * changes are written through parts below it, which count them. A change event that bubbles up
 * from a field reaches `settle`, which completes the open migration and passes its disabling on to
 * later ones. That relies on `open`, which keeps both the migration and whether it was disabled at
 * that moment. The back end is updated only after a confirmation, with the values as they are
 * edited.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  Input,
} from '@angular/core';
import { filter, switchMap } from 'rxjs';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import { code, itemsOf } from '#lib/config-forms/designer/form/form-definition';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { FormItemsComponent } from '#lib/config-forms/designer/form/form-items.component';
import type { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { DEFAULT_KEY, findMissingKey } from '#lib/config-management/online/tree/keyless-tables';
import type { Migration, Table } from '#lib/documents/config-document';
import { createMigrationId } from './migration-id';
import { createField, labelOfType, migrationItems, uniqKeyItem } from './migration-items';

/** Draws the project's database through migrations, which every device replays. */
@Component({
  selector: 'app-database-manager-form-cmp',
  imports: [FormItemsComponent, RemoveButtonComponent],
  templateUrl: './database-manager-form.component.html',
  host: { '(change)': 'settle($any($event.target).value)' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DatabaseManagerFormComponent {
  /** The settings of the project. */
  @Input({ required: true }) part!: EditedPart;

  protected readonly nameItems = itemsOf<DatabaseManager>([
    code('awsDatabaseName', 'Nom de la base de donnée AWS', { isOwn: true }),
  ]);
  /**
   * Templates reach only members of their component, so these imports are handed on as fields.
   */
  protected readonly migrationItems = migrationItems;
  protected readonly uniqKeyItem = uniqKeyItem;
  protected readonly labelOfType = labelOfType;
  protected readonly findMissingKey = findMissingKey;
  /**
   * The migration that `settle` works on. While it is undefined, changes elsewhere in the form
   * have no further effects.
   */
  protected opened?: Migration;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly notices = inject(NoticesService);
  private readonly server = inject(OnlineConfigService);
  /** Whether the open migration was disabled when a field was last left. */
  private wasDisabled = false;

  /**
   * Looked up at each read rather than kept, so that another `part` or another database object in
   * it is followed at once.
   */
  protected get manager(): EditedPart {
    return this.part.part(this.part.read('databaseManager') as object);
  }

  protected get tables(): Table[] {
    return Object.values(this.database.tables);
  }

  protected get migrations(): Migration[] {
    return Object.values(this.database.migrations);
  }

  /**
   * A migration that creates `visit` with one column reads "createTable visit [1]". Without a list
   * of fields the brackets stay empty.
   */
  protected describe({ type, tableName, fields }: Migration): string {
    return `${type ?? ''} ${tableName ?? ''} [${fields?.length ?? ''}]`;
  }

  protected tableOf(table: Table): EditedPart {
    return this.manager.part(this.database.tables).part(table);
  }

  protected migrationOf(migration: Migration): EditedPart {
    return this.record.part(migration);
  }

  /**
   * Without a migration, it closes the open one. The state is noted here so that a migration which
   * was disabled before it was opened does not disable the later ones at the next change.
   */
  protected open(migration?: Migration): void {
    this.opened = migration;
    this.wasDisabled = !!migration?.disabled;
  }

  protected addMigration(): void {
    // The ids in use are handed over because the id is also the key: a second migration added
    // within the same second would otherwise replace the first.
    const id = createMigrationId(this.database.migrations);
    const migration: Migration = { id, type: null, disabled: false };
    this.record.write(migration.id, migration);
    this.open(migration);
    // The new one stands at the end of what may be a long list.
    afterNextRender(
      () => this.element.querySelector<HTMLElement>('.fold[aria-expanded="true"]')?.focus(),
      { injector: this.injector },
    );
  }

  protected deleteMigration(id: string): void {
    // The write lets the record count the removal, and the delete takes the key itself away. A key
    // left behind with undefined would turn up in `migrations` as an entry without an id.
    this.record.write(id, undefined);
    delete this.database.migrations[id];
  }

  /** A change of columns begins with one, and what comes after a disabled migration can't do without it. */
  protected settle(entered: string): void {
    const { opened } = this;
    if (!opened) {
      return;
    }
    const part = this.migrationOf(opened);
    // The text may come from any field of the form, so it only hints that a column may have got
    // this name. The columns themselves are searched below.
    if (entered === DEFAULT_KEY) {
      // Back ends number their documents. Whoever wants a text chooses it afterwards.
      const { type } = createField();
      // Only a column that still has the type of a new one is changed. One that was set to TEXT
      // before it got this name stays TEXT.
      opened.fields
        ?.filter((field) => field.name === DEFAULT_KEY && field.type === type)
        .forEach((field) => part.part(field).write('type', 'INTEGER'));
    }
    // A migration that was just added has the type null, which becomes an empty text here and
    // matches none of the three.
    const changesColumns = ['addColumn', 'deleteColumn', 'updateColumn'].includes(
      opened.type ?? '',
    );
    if (changesColumns && !opened.fields?.length) {
      part.write('fields', [createField()]);
    }
    // Those that were enabled again since stay so.
    if (opened.disabled && !this.wasDisabled) {
      // Ids are compared as text: disabling '02' also disables '03', while '01' stays as it is.
      this.migrations
        .filter(({ id }) => id > opened.id)
        .forEach((later) => this.migrationOf(later).write('disabled', true));
    }
    // Noted after each change, enabling included, so that disabling the migration a second time
    // reaches the later ones again.
    this.wasDisabled = !!opened.disabled;
  }

  /**
   * A refusal is dropped by the filter, so nothing is sent and neither notice appears. The
   * migrations go out as they are edited, the disabled ones among them.
   */
  protected confirmExecuteMigrationsBack(): void {
    this.notices
      .ask({
        title: 'Mise à jour back (migrations + api)',
        message: 'Êtes-vous sûr de vouloir mette à jour le back ?',
      })
      .pipe(
        filter(Boolean),
        switchMap(() =>
          this.server.updateBackEnd({
            migrations: this.migrations,
            tables: this.tables,
            database: this.database.awsDatabaseName,
          }),
        ),
      )
      .subscribe({
        next: () => this.notices.show('Mise à jour effectuée'),
        error: () => this.notices.show('Mise à jour echouée'),
      });
  }

  /** The migrations by their ids. It stays the same one, since it knows what was changed in them. */
  private get record(): EditedPart {
    return this.manager.part(this.database.migrations);
  }

  private get database(): DatabaseManager {
    return this.manager.values as DatabaseManager;
  }
}
