import type { ProviderToken } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { AuthenticationService } from '#lib/actions/check-condition/authentication.service';
import { ActionService } from '#lib/actions/framework/action.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { BackButtonService } from '#lib/dynamic/services/back-button.service';
import { EvalService } from '#lib/dynamic/services/eval.service';
import { TransferService } from '#lib/dynamic/services/transfer.service';
import { TransitionManagerService } from '#lib/dynamic/services/transition-manager.service';
import { ListRowsManagerService } from '#lib/elements/framework/list-rows-manager.service';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { SyncService } from '#lib/synchronisation/sync.service';
import { QueryService } from '#variant/actions/http/query.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { MediaService } from '#variant/storage/files/media.service';

/** The services that pieces and static code reach by name, created in this order. */
export type NamedServices = Readonly<Record<string, ProviderToken<unknown>>>;

/** Those of both builds. */
export const COMMON_SERVICES: NamedServices = {
  transferService: TransferService,
  evalService: EvalService,
  transitionManagerService: TransitionManagerService,
  updateStoreService: UpdateStoreService,
  accessStoreService: AccessStoreService,
  mediaService: MediaService,
  actionService: ActionService,
  router: Router,
  translateService: TranslateService,
  configReloadService: ConfigReloadService,
  databaseSQLService: DatabaseSQLService,
  authenticationService: AuthenticationService,
  listRowsManagerService: ListRowsManagerService,
  backButtonService: BackButtonService,
  fileManagerService: FileManagerService,
  queryService: QueryService,
  syncService: SyncService,
};
