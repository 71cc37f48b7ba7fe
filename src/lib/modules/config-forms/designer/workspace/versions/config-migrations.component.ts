/*
 * Lists the migrations that ConfigMigrationService offers and runs the chosen one. Unsaved changes
 * are dropped first, and the migration starts only when that has emitted. While it runs, the
 * button is disabled and the status line names the migration; afterwards it shows the outcome or
 * the error. After a success the piece that is open in the editor is read again from the
 * configuration.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ConfigMigrationService } from '#lib/config-management/online/config-migration.service';
import type { MigrationOutcome } from '#lib/config-management/online/config-migration.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';

/**
 * The Record type makes the compiler ask for a text here as soon as MigrationOutcome gets another
 * member.
 */
const OUTCOMES: Record<MigrationOutcome, string> = {
  saved: 'terminé',
  kept: 'terminé, sera enregistré avec la prochaine migration',
  refused: "rien n'a changé",
};

/** Brings an older configuration up to date, one step at a time. */
@Component({
  selector: 'app-config-migrations-cmp',
  imports: [FormsModule],
  template: `
    <div class="head"><h2>Migrations de config</h2></div>
    <div class="tight">
      <span class="field grow">
        <select aria-label="Migrations" [(ngModel)]="selectedMig" (change)="outcome = ''">
          <option value="" disabled hidden>Migrations</option>
          @for (migration of migrations; track migration.key) {
            <option [value]="migration.key">{{ migration.key }} {{ migration.name }}</option>
          }
        </select>
      </span>
      <button class="btn" type="button" [disabled]="isRunning" (click)="execute()">Lancer</button>
    </div>
    <div class="progress wide" [class.idle]="!isRunning"></div>
    <p role="status" [class]="hasFailed ? 'error' : 'quiet'">{{ outcome }}</p>
  `,
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ConfigMigrationsComponent {
  protected selectedMig = '';
  protected isRunning = false;
  protected outcome = '';
  protected hasFailed = false;
  private readonly service = inject(ConfigMigrationService);
  private readonly notices = inject(NoticesService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  /**
   * Must stay below the service field, since initializers run in order. Keys are compared as
   * strings, so '10' would stand before '9'.
   */
  protected readonly migrations = Object.entries(this.service.migrations)
    .map(([key, { name }]) => ({ key, name }))
    .toSorted((one, other) => (one.key < other.key ? -1 : 1));

  protected execute(): void {
    if (this.selectedMig) {
      // What was typed has the older form.
      this.unsavedChanges.drop().subscribe(() => void this.migrate(this.selectedMig));
    } else {
      this.notices.show('no migration selected', 3000);
    }
  }

  /**
   * Gets the key as an argument, so the messages keep naming the migration that runs even if
   * another is selected meanwhile.
   */
  private async migrate(key: string): Promise<void> {
    this.isRunning = true;
    this.hasFailed = false;
    this.outcome = `${key} en cours …`;
    try {
      // The await comes before the assignment, so the running text stays visible until the service
      // has answered.
      this.outcome = `${key} : ${OUTCOMES[await this.service.migrate(key)]}`;
      readOpenPieceAgain();
    } catch (failure) {
      console.error(`the migration ${key} failed`, failure);
      this.hasFailed = true;
      this.outcome = `${key} a échoué, rien n'a changé : ${(failure as Error).message}`;
    } finally {
      // Runs after a failure as well; otherwise the button would stay disabled.
      this.isRunning = false;
    }
  }
}

/** The next save of its form would write the older form back. */
function readOpenPieceAgain(): void {
  const { focusedElement } = StaticOnlineConfig;
  const id = focusedElement?.value.raw?.object.id;
  // Stays falsy both when no piece with an id is open and when the configuration no longer holds
  // that id.
  const stored = id && ConfigBrowserService.getConfigPieceById(id);
  if (stored) {
    StaticOnlineConfig.updateFocusedElement(stored);
  } else {
    // Without a stored counterpart the focus is emptied, so no form keeps the old object.
    focusedElement?.next({});
  }
}
