/*
 * Lets a test play several users on one device by plain calls, with the library's services in an
 * Angular application that shows no component. `erase` resets the platform, `start` renews the
 * application and the static state, and `open` puts a project into that state, on which `run` then
 * executes actions. `start` leaves the platform alone, so what it holds passes from one
 * application to the next until `erase`. Methods that use a service need a finished `start`.
 */
import '#lib/shared/zone/follow-tasks';
import '@angular/compiler';
import { provideHttpClient } from '@angular/common/http';
import type { ApplicationRef, ProviderToken } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { AddStoreData } from '#lib/actions/add-store-data/add-store-data.action';
import { CheckCondition } from '#lib/actions/check-condition/check-condition.action';
import { ExecuteExpression } from '#lib/actions/execute-expression/execute-expression.action';
import { ActionService } from '#lib/actions/framework/action.service';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { ExecutionCondition } from '#lib/actions/helpers/execution-condition/execution-condition.definition';
import { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import { ManageDatabase } from '#lib/actions/manage-database/manage-database.action';
import { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { AuthenticationService } from '#lib/authentication/authentication.service';
import { AwsService } from '#lib/authentication/aws.service';
import { LoginTestService } from '#lib/authentication/login-test.service';
import type { Action } from '#lib/config-forms/definitions/action';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import type { StoredPiece } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { fetchExpressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { storeInstallation } from '#lib/shared/environment/installation';
import type { ServiceName } from '#lib/shared/named-services/named-services';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { SyncService } from '#lib/synchronisation/sync.service';
import { QueryService } from '#variant/actions/framework/http/query.service';
import { platform } from '#platform';
import { TestPlatform } from '../../../../platform/testing/test-platform';
import type { OpenedProject, TabletProgram } from './tablet-program';

/**
 * The services that `start` creates and offers under these static names. One that library code
 * looks up by name during a test has to be listed here.
 */
const SERVICES: Partial<Record<ServiceName, ProviderToken<object>>> = {
  transferService: TransferService,
  evalService: EvalService,
  updateStoreService: UpdateStoreService,
  accessStoreService: AccessStoreService,
  actionService: ActionService,
  databaseSQLService: DatabaseSQLService,
  authenticationService: AuthenticationService,
  awsService: AwsService,
  backButtonService: BackButtonService,
  queryService: QueryService,
  syncService: SyncService,
};
/**
 * The keys become the names under which `start` declares the actions, so each must be spelt as the
 * pieces of a test spell it.
 */
const ACTIONS = {
  AddStoreData,
  CheckCondition,
  ExecuteExpression,
  ManageDatabase,
  Synchronization,
};

/** The library without screens, on a device that several people share. */
export class HeadlessTablet implements TabletProgram {
  private application?: ApplicationRef;

  /**
   * The endpoint is stored after the reset, so that it belongs to the new device. A running
   * application is not ended here; the next `start` does that.
   */
  erase(identityEndpoint: string): void {
    new TestPlatform().reset();
    storeInstallation({ identityEndpoint });
  }

  async start(): Promise<void> {
    this.application?.destroy();
    // Static state outlives an application, so it is replaced before the new one is created. With
    // new subjects, whoever still listens to the old ones hears nothing of the next project.
    StaticConfig.configLoading = new BehaviorSubject<'no' | 'configLoaded'>('no') as never;
    StaticConfig.currentState = new BehaviorSubject({} as CurrentState);
    StaticConfig.config = StaticConfig.getBaseEmpty();
    StaticConfig.currentDbName = undefined;
    this.application = await createApplication({
      providers: [provideHttpClient(), provideRouter([]), provideTranslateService({ lang: 'en' })],
    });
    await fetchExpressionLibraries();
    // Set anew at each start, or the names would still lead to services of the destroyed
    // application.
    for (const [name, service] of Object.entries(SERVICES)) {
      StaticServiceAccessor.setService(name as ServiceName, this.get(service));
    }
    StaticDecoder.actionDeclarations = Object.entries(ACTIONS).map(([name, action]) => ({
      name,
      className: name,
      action,
    }));
    StaticDecoder.configHelperDeclarations = Object.entries({
      ActionList,
      ExecutionCondition,
      SyncTable,
    }).map(([name, definition]) => ({ name, className: name, definition }));
  }

  /**
   * Overwrites what the test platform's device holds as its connection; the cast is needed because
   * the platform's type does not offer this as a text to set.
   */
  setOnline(isOnline: boolean): void {
    (platform.device as unknown as { connection: string }).connection = isOnline ? 'wifi' : 'none';
  }

  open({ code, apiBaseUrl, globalConfig }: OpenedProject): void {
    StaticConfig.emptyConfigs();
    // Taken only after the emptying, so that the values below reach the object in use even if that
    // call puts a new one in place.
    const { config } = StaticConfig;
    config.code = code;
    config.configInfo = { projectCode: code, tag: 'PROD', databaseInstanceName: 'PROD' };
    // Both members get the very same object, so a change to one shows in the other. The address of
    // the test's back end and the empty action list come after the project's own values and
    // replace them.
    config.globalConfigEdited = config.globalConfigDecoded = StaticDecoder.configDecodeRec(
      {
        ...globalConfig,
        object: { ...globalConfig.object, apiBaseUrl, actionList: null },
      } as never,
      false,
    );
    // Must stay last: a subject calls its listeners at once, and they have to find the
    // configuration complete.
    StaticConfig.configLoading.next('configLoaded');
  }

  async isSignedIn(): Promise<boolean> {
    // Only the first answer counts, turned into a plain yes or no.
    return !!(await firstValueFrom(this.get(LoginTestService).run()));
  }

  readValue(key: string): unknown {
    return this.get(AccessStoreService).getData(key, 'static', true);
  }

  storeValue(key: string, value: string): void {
    this.get(UpdateStoreService).setData(key, value, true);
  }

  storeSecret(key: string, value: string): void {
    this.get(UpdateStoreService).setCryptedData(key, value);
  }

  async run(pieces: StoredPiece[]): Promise<string[]> {
    // The pieces are decoded before the first action runs, so one that cannot be decoded rejects
    // the call with nothing executed.
    const actions = pieces.map((piece) => StaticDecoder.configDecodeRec<Action>(piece, true));
    const { error } = await firstValueFrom(this.get(ActionService).executeActions(actions, {}));
    // An action "sync" that failed with the messages "a" and "b" gives "sync: a,b". An empty list
    // means that no failure was reported.
    return error.map(({ action, errorMessages }) => `${action.id}: ${errorMessages}`);
  }

  async readDatabases(table: string): Promise<{ user: string; rows: DocumentRecord[] }[]> {
    // Asks the platform rather than the database service, so that the databases of users who are
    // not signed in are read too.
    const names = (platform.databases as unknown as { names(): string[] }).names();
    return Promise.all(
      names.map(async (name) => {
        // One database that lacks the table or `xxxUser` makes the whole answer fail. The label
        // joins the second part of the database's name to the stored user: "x_7_y" with the user
        // "Ann" gives "7: Ann", and "7: undefined" when there is no row.
        const database = await platform.databases.open(name);
        const [user] = await database.select('SELECT name FROM xxxUser');
        return {
          user: `${name.split('_')[1]}: ${user?.name}`,
          rows: await database.select(`SELECT * FROM ${table}`),
        };
      }),
    );
  }

  /**
   * Throws before the first `start`, as there is no application to ask yet.
   */
  private get<Service>(token: ProviderToken<Service>): Service {
    return (this.application as ApplicationRef).injector.get(token);
  }
}
