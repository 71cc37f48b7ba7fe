import type { Type } from '@angular/core';
import { AddStoreDataModule } from '#lib/actions/add-store-data/add-store-data.module';
import { ChangeLanguageModule } from '#lib/actions/change-language/change-language.module';
import { CheckConditionModule } from '#lib/actions/check-condition/check-condition.module';
import { CloseDrawerModule } from '#lib/actions/close-drawer/close-drawer.module';
import { CloseModalModule } from '#lib/actions/close-modal/close-modal.module';
import { CognitoForgottenPasswordModule } from '#lib/actions/cognito-forgotten-password/cognito-forgotten-password.module';
import { CognitoResetPasswordModule } from '#lib/actions/cognito-reset-password/cognito-reset-password.module';
import { DeleteCryptedDataModule } from '#lib/actions/delete-crypted-data/delete-crypted-data.module';
import { DeleteModule } from '#lib/actions/delete/delete.module';
import { DialogModule } from '#lib/actions/dialog-action/dialog-action.module';
import { DisplayToastModule } from '#lib/actions/display-toast/display-toast.module';
import { EvaluateLogMetadataModule } from '#lib/actions/evaluate-log-metadata/evaluate-log-metadata.module';
import { ExecuteExpressionModule } from '#lib/actions/execute-expression/execute-expression.module';
import { ExitAppModule } from '#lib/actions/exit-app/exit-app.module';
import { GenerateDynamicDataModule } from '#lib/actions/generate-dynamic-data/generate-dynamic-data.module';
import { ExecutionConditionModule } from '#lib/actions/helpers/execution-condition/execution-condition.module';
import { FilterModule } from '#lib/actions/helpers/filter/filter.module';
import { ManageDataModule } from '#lib/actions/helpers/manage-data/manage-data.module';
import { SortModule } from '#lib/actions/helpers/sort/sort.module';
import { StorageFieldModule } from '#lib/actions/helpers/storage-field/storage-field.module';
import { SyncTableModule } from '#lib/actions/helpers/sync-table/sync-table.module';
import { LinkModule } from '#lib/actions/link/link.module';
import { ManageDatabaseModule } from '#lib/actions/manage-database/manage-database.module';
import { OpenDrawerModule } from '#lib/actions/open-drawer/open-drawer.module';
import { OpenModalModule } from '#lib/actions/open-modal/open-modal.module';
import { RotationModule } from '#lib/actions/rotation/rotation.module';
import { ScanBarcodeModule } from '#lib/actions/scan-barcode/scan-barcode.module';
import { ShareContentModule } from '#lib/actions/share-content/share-content.module';
import { SubmitFormModule } from '#lib/actions/submit-form/submit-form.module';
import { SynchronizationModule } from '#lib/actions/synchronization/synchronization.module';
import { TakePictureModule } from '#lib/actions/take-picture/take-picture.module';
import { TakeVideoModule } from '#lib/actions/take-video/take-video.module';
import { UpdateModule } from '#lib/actions/update/update.module';

/** The action kinds, in the order in which the designer offers them. */
export const ACTION_MODULES: Type<unknown>[] = [
  SubmitFormModule,
  LinkModule,
  TakePictureModule,
  TakeVideoModule,
  SynchronizationModule,
  ScanBarcodeModule,
  RotationModule,
  ChangeLanguageModule,
  ExitAppModule,
  DisplayToastModule,
  CognitoForgottenPasswordModule,
  CognitoResetPasswordModule,
  AddStoreDataModule,
  CheckConditionModule,
  DialogModule,
  DeleteModule,
  UpdateModule,
  ManageDatabaseModule,
  GenerateDynamicDataModule,
  OpenModalModule,
  CloseModalModule,
  ExecuteExpressionModule,
  OpenDrawerModule,
  CloseDrawerModule,
  EvaluateLogMetadataModule,
  ShareContentModule,
  DeleteCryptedDataModule,
];

/** The kinds of pieces that actions are made of. */
export const CONFIG_HELPERS_MODULES: Type<unknown>[] = [
  ManageDataModule,
  SyncTableModule,
  StorageFieldModule,
  FilterModule,
  SortModule,
  ExecutionConditionModule,
];
