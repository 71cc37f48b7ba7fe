import type { Type } from '@angular/core';
import { ChangeLanguageModule } from '#lib/actions/change-language/change-language.module';
import { CheckConditionModule } from '#lib/actions/check-condition/check-condition.module';
import { CloseDrawerModule } from '#lib/actions/close-drawer/close-drawer.module';
import { CloseModalModule } from '#lib/actions/close-modal/close-modal.module';
import { DialogModule } from '#lib/actions/dialog-action/dialog-action.module';
import { DisplayToastModule } from '#lib/actions/display-toast/display-toast.module';
import { EvaluateLogMetadataModule } from '#lib/actions/evaluate-log-metadata/evaluate-log-metadata.module';
import { ExecuteExpressionModule } from '#lib/actions/execute-expression/execute-expression.module';
import { ExitAppModule } from '#lib/actions/exit-app/exit-app.module';
import { ExecutionConditionModule } from '#lib/actions/helpers/execution-condition/execution-condition.module';
import { FilterModule } from '#lib/actions/helpers/filter/filter.module';
import { ManageDataModule } from '#lib/actions/helpers/manage-data/manage-data.module';
import { SortModule } from '#lib/actions/helpers/sort/sort.module';
import { LinkModule } from '#lib/actions/link/link.module';
import { OpenDrawerModule } from '#lib/actions/open-drawer/open-drawer.module';
import { OpenModalModule } from '#lib/actions/open-modal/open-modal.module';

/** The action kinds, in the order in which the designer offers them. */
export const ACTION_MODULES: Type<unknown>[] = [
  LinkModule,
  ChangeLanguageModule,
  ExitAppModule,
  DisplayToastModule,
  CheckConditionModule,
  DialogModule,
  OpenModalModule,
  CloseModalModule,
  ExecuteExpressionModule,
  OpenDrawerModule,
  CloseDrawerModule,
  EvaluateLogMetadataModule,
];

/** The kinds of pieces that actions are made of. */
export const CONFIG_HELPERS_MODULES: Type<unknown>[] = [
  ManageDataModule,
  FilterModule,
  SortModule,
  ExecutionConditionModule,
];
