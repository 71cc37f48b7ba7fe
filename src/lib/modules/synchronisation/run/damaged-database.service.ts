import { inject, Injectable, NgZone } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DialogConfirmComponent } from '#lib/shared/dialogs/confirm-dialog/dialog-confirm.component';
import type { DialogConfirmData } from '#lib/shared/dialogs/confirm-dialog/dialog-confirm.component';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import type { StoredRows } from '#lib/synchronisation/exchanges/exchange.service';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import { platform } from '#platform';
import { LogWriter } from '#variant/shared/log/log-writer';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';

/** What SQLite says of a file that it can't read any more. */
const DAMAGES = /disk image is malformed|malformed database schema|file is not a database/;

/** Lets a device go on whose local database is damaged. */
@Injectable({ providedIn: 'root' })
export class DamagedDatabaseService {
  private readonly executer = inject(SQLExecuterService);
  private readonly databaseService = inject(DatabaseSQLService);
  private readonly overlayService = inject(OverlayService);
  private readonly translateService = inject(TranslateService);
  private readonly report = inject(SyncReportService);
  private readonly zone = inject(NgZone);

  /** Fails when no table could be read. One damaged table is enough: to write on could damage others. */
  checkReading(tables: readonly StoredRows[]): void {
    const { getting } = this.report.getReport().globalData.errors;
    const failure = getting.find(tellsDamage) ?? (tables.length === 0 && getting[0]);
    if (failure) {
      throw failure;
    }
  }

  async isCauseOf(error: unknown): Promise<boolean> {
    const name = StaticConfig.currentDbName;
    if (this.executer.database || !name) {
      return tellsDamage(error);
    }
    // It could not be opened. Only whoever tried has heard why.
    return platform.databases.open(name).then(() => false, tellsDamage);
  }

  /** Puts the database aside if the user agrees. Answers whether there is a new one. */
  async offerNewOne(): Promise<boolean> {
    const name = StaticConfig.currentDbName;
    const isWanted = await this.zone.run(() => this.ask());
    if (!name || !isWanted || name !== StaticConfig.currentDbName) {
      return false;
    }
    const asideName = await platform.databases.putAside(name);
    LogWriter.writeLog('Synchro', 'The damaged database was put aside', asideName);
    await firstValueFrom(this.databaseService.initAndMigrate(name));
    return true;
  }

  private ask(): Promise<unknown> {
    const message = this.translateService.instant('database_damaged') as string;
    const { closed } = this.overlayService.open<DialogConfirmData, true | ''>(
      DialogConfirmComponent,
      {
        data: {
          message,
          confirmButtonText: this.translateService.instant('database_anew') as string,
          hasFocusOnCancel: true,
        },
        label: this.translateService.instant('database_anew') as string,
        width: '500px',
      },
    );
    return firstValueFrom(closed, { defaultValue: '' });
  }
}

function tellsDamage(error: unknown): boolean {
  return DAMAGES.test(String(error));
}
