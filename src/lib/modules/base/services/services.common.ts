/*
 * Maps the names by which services are reached to the Angular tokens that make them. The phone's
 * list spreads this one and adds a token of its own, and the accessor service walks the list of
 * the build, asking the injector for one token after another. The order of the keys thus decides
 * the order of creation, except that a service which an earlier one injects is made along with
 * that earlier one.
 */
import type { ProviderToken } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { ActionService } from '#lib/actions/framework/action.service';
import { AuthenticationService } from '#lib/authentication/authentication.service';
import { AwsService } from '#lib/authentication/aws.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { TransitionManagerService } from '#lib/dynamic/navigation/transition-manager.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import type { NamedServices, ServiceName } from '#lib/shared/named-services/named-services';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { SyncService } from '#lib/synchronisation/sync.service';
import { QueryService } from '#variant/actions/framework/http/query.service';
import { ShareContentService } from '#variant/actions/share-content/share-content.service';
import { TakePictureService } from '#variant/actions/take-picture/take-picture.service';
import { TakeVideoService } from '#variant/actions/take-video/take-video.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { MediaService } from '#variant/storage/files/media.service';

/**
 * Ties each name to a token of the type that NamedServices declares for it, so a token whose
 * service does not fit its name fails to compile. The common list must have every name but the
 * three excluded ones: a name added to ServiceName needs a token there, or has to be excluded,
 * too. ServiceTokens makes all names optional, which lets the phone's list do without matDialog
 * and listRowsManagerService.
 */
type Tokens<Name extends ServiceName> = {
  readonly [Each in Name]: ProviderToken<NamedServices[Each]>;
};

/** The services that pieces and static code reach by name, created in this order. */
export type ServiceTokens = Partial<Tokens<ServiceName>>;

/** Those of both builds, but for one that comes with the first list. */
export const COMMON_SERVICES: Tokens<
  Exclude<ServiceName, 'matDialog' | 'modalDialogService' | 'listRowsManagerService'>
> = {
  transferService: TransferService,
  evalService: EvalService,
  transitionManagerService: TransitionManagerService,
  updateStoreService: UpdateStoreService,
  accessStoreService: AccessStoreService,
  mediaService: MediaService,
  takePictureService: TakePictureService,
  takeVideoService: TakeVideoService,
  actionService: ActionService,
  router: Router,
  translateService: TranslateService,
  configReloadService: ConfigReloadService,
  databaseSQLService: DatabaseSQLService,
  authenticationService: AuthenticationService,
  awsService: AwsService,
  backButtonService: BackButtonService,
  shareContentService: ShareContentService,
  fileManagerService: FileManagerService,
  queryService: QueryService,
  syncService: SyncService,
};
