/*
 * Runs the library's services in an Angular application that shows no component, so that a test
 * can store documents, synchronise them and read what came of it. `start` fills the static places
 * that the library reads, then opens the database. Apart from the clock, the other methods take
 * their services from the application it made, so they need a finished `start`.
 */
import '@angular/compiler';
import { provideHttpClient } from '@angular/common/http';
import type { ApplicationRef, EnvironmentInjector, ProviderToken } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom, lastValueFrom } from 'rxjs';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { loadMigrations } from '#lib/storage/database/testing/test-schema';
import type { LocalFile, MediaPart, StoredMedia } from '#lib/storage/files/media-value';
import { SyncService } from '#lib/synchronisation/sync.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { setClockLead } from './device-clock';
import type { DeviceProgram, DeviceSettings } from './device-program';

const CODE = 'faults';

/** The library without screens, for tests of what several devices do to one back end. */
export class HeadlessDevice implements DeviceProgram {
  /**
   * Needs no application, as it only sets a variable of the clock's module. The lead therefore
   * stays when `start` is called again.
   */
  readonly setClockLead = setClockLead;
  private application?: ApplicationRef;

  /**
   * The migrations and the project's settings must be in place before the last step, which opens
   * and migrates the database.
   */
  async start({ migrations, apiBaseUrl }: DeviceSettings): Promise<void> {
    // Destroying the former application calls `ngOnDestroy` of its services, by which
    // `SyncService` tells a run still going on that it is stopped.
    this.application?.destroy();
    this.application = await createApplication({
      providers: [provideHttpClient(), provideTranslateService({ lang: 'en' })],
    });
    // These places are static and outlive an application. Without setting them at each start, they
    // would still hold services of the destroyed one.
    StaticServiceAccessor.setService('evalService', this.get(EvalService));
    StaticServiceAccessor.setService('syncService', this.get(SyncService));
    StaticServiceAccessor.setService('transferService', this.get(TransferService));
    StaticDecoder.actionDeclarations = [
      { name: 'Synchronization', className: 'Synchronization', action: Synchronization },
    ];
    StaticDecoder.configHelperDeclarations = [
      { name: 'SyncTable', className: 'SyncTable', definition: SyncTable },
    ];
    loadMigrations(...migrations);
    StaticConfig.config.code = CODE;
    // Adds to the decoded configuration in place, so its other members stay. It must exist by now,
    // as `Object.assign` throws on null or undefined.
    Object.assign(StaticConfig.config.globalConfigDecoded as object, {
      apiBaseUrl,
      apiHeader: new ApiHeader(),
      cognitoIdentity: new CognitoIdentity(),
    });
    await firstValueFrom(this.get(DatabaseSQLService).initAndMigrate('project'));
  }

  async save(
    table: string,
    values: DocumentRecord,
    before?: StoredDocument,
  ): Promise<StoredDocument> {
    const database = this.get(DatabaseSQLService);
    // Whole seconds by the device's clock: 1_700_000_000_600 ms gives 1_700_000_001. Coming last,
    // it replaces such a time in `values`.
    const changes = { ...values, xxx_last_update: Math.round(Date.now() / 1000) };
    // A change hands over both the old row and the full new one: `{ name: 'a', note: 'b' }`
    // changed by `{ name: 'c' }` keeps its note.
    const { result, message, document } = await firstValueFrom(
      before
        ? database.changeDocument(table, before, { ...before, ...changes })
        : database.createDocument(table, changes),
    );
    if (result !== 'success') {
      throw new Error(message);
    }
    return document as StoredDocument;
  }

  read(table: string): Promise<StoredDocument[]> {
    return firstValueFrom(this.get(DatabaseSQLService).getAllDocuments(table, false, true));
  }

  keepPicture(table: string, field: string, text: string): Promise<DocumentRecord> {
    return this.keep(['thumb', 'picture'], table, field, text);
  }

  keepFilm(table: string, field: string, text: string): Promise<DocumentRecord> {
    return this.keep(['video'], table, field, text);
  }

  async readPictures(value: unknown): Promise<string[]> {
    // No value counts as no media. A film is read alone; otherwise both picture files are asked
    // for, so an entry with only a thumbnail of "cat" gives "thumb cat, not here: undefined".
    const texts = ((value ?? []) as StoredMedia[]).map(async ({ thumb, picture, video }) =>
      (
        await Promise.all((video ? [video] : [thumb, picture]).map((file) => this.readFile(file)))
      ).join(', '),
    );
    return Promise.all(texts);
  }

  async synchronize(settings: object): Promise<string> {
    const sync = StaticDecoder.createClass<Synchronization>('Synchronization', {
      id: 'sync',
      ...settings,
    });
    // The last report counts, whatever came before it.
    const report = await lastValueFrom(sync.execute(new ActionsReport(), {}));
    return report.result === 'success' ? '' : `failed: ${report.errorMessages}`;
  }

  private async keep(
    parts: readonly MediaPart[],
    table: string,
    field: string,
    text: string,
  ): Promise<DocumentRecord> {
    const entry: StoredMedia = {};
    for (const type of parts) {
      const fileName = FileManagerService.getMediaFileNameFromField(field, table, CODE, 'png');
      // Each part begins its content with its own type, so that a test can tell the thumbnail
      // "thumb cat" from the picture "picture cat".
      const content = new Blob([`${type} ${text}`]);
      await firstValueFrom(this.get(FileManagerService).saveFile(content, fileName, 'media', type));
      entry[type] = { type, fileName, origin: 'media' };
    }
    return { ...entry };
  }

  private async readFile(file?: LocalFile): Promise<string> {
    const content = file?.fileName && this.get(FileManagerService).loadFile(file);
    const loaded = content ? await firstValueFrom(content) : null;
    // A text in place of a file has no `fileName`, so nothing is loaded and the text itself is
    // shown.
    return loaded?.fileBlob ? loaded.fileBlob.text() : `not here: ${file}`;
  }

  protected get injector(): EnvironmentInjector {
    return (this.application as ApplicationRef).injector;
  }

  /**
   * Throws before the first `start`. After another one it answers with the new application's
   * services, so don't keep the old ones.
   */
  protected get<Service>(token: ProviderToken<Service>): Service {
    return this.injector.get(token);
  }
}
