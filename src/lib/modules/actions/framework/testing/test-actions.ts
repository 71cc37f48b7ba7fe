import { provideZoneChangeDetection } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, defer } from 'rxjs';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import type { StoredPiece } from '#lib/config-management/state/config-document';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { SpecialPage } from '#lib/config-management/state/static-config';
import { DynamicModule } from '#lib/dynamic/dynamic.module';
import { BackButtonService } from '#lib/dynamic/services/back-button.service';
import type { Context } from '#lib/dynamic/services/context';
import { EvalService } from '#lib/dynamic/services/eval.service';
import { TransferService } from '#lib/dynamic/services/transfer.service';
import { TransitionManagerService } from '#lib/dynamic/services/transition-manager.service';
import { Config } from '#lib/shared/config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { BUILD_PLATFORM } from '#variant/elements/framework/testing/build-platform';
import type { Action } from '../action';
import { ActionModule } from '../action.module';
import { ActionService } from '../action.service';
import type { ActionReport } from '../action-report';
import { ActionsReport } from '../actions-report';

const SERVICES = {
  actionService: ActionService,
  backButtonService: BackButtonService,
  evalService: EvalService,
  matDialog: OverlayService,
  modalDialogService: OverlayService,
  router: Router,
  transferService: TransferService,
  transitionManagerService: TransitionManagerService,
  translateService: TranslateService,
};

/** What an action gave so far. */
export interface Outcome {
  reports: ActionReport[];
  isFinished: boolean;
  error?: unknown;
}

/** Makes an action as a configuration holds it. */
export function createAction(name: string, values: Record<string, unknown> = {}): Action {
  return StaticDecoder.createClass<Action>(name, { id: name, ...values });
}

/** Runs one action with the running services. */
export function execute(
  name: string,
  values: Record<string, unknown> = {},
  context: Context = {},
): Outcome {
  const action = createAction(name, values);
  const outcome: Outcome = { reports: [], isFinished: false };
  defer(() => action.execute(new ActionsReport(), context)).subscribe({
    next: (report) => outcome.reports.push(report),
    error: (error) => (outcome.error = error),
    complete: () => (outcome.isFinished = true),
  });
  return outcome;
}

/** Starts the services that actions reach, for each test, in a project with these pages. */
export function useActions(...pages: StoredPiece[]): void {
  beforeEach(() => {
    Config.PLATFORM_TARGET = BUILD_PLATFORM;
    vi.spyOn(console, 'log').mockImplementation(() => undefined);
    TestBed.configureTestingModule({
      imports: [DynamicModule, ActionModule],
      providers: [
        provideZoneChangeDetection(),
        provideRouter([{ path: '**', children: [] }]),
        provideTranslateService({ lang: 'en' }),
      ],
    });
    for (const [name, service] of Object.entries(SERVICES)) {
      StaticServiceAccessor.setService(name, TestBed.inject<unknown>(service));
    }
    StaticConfig.currentPageSpecial = new BehaviorSubject<SpecialPage>(null);
    StaticConfig.config.configVersion = { configRaw: { pages } } as never;
    StaticConfig.config.globalConfigDecoded = StaticDecoder.createClass('ProjectGlobalConfig', {});
  });
  afterEach(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
    StaticServiceAccessor.instanciatedServices.clear();
    StaticConfig.config = StaticConfig.getBaseEmpty();
    Config.PLATFORM_TARGET = Config.PLATFORMS.WEB;
  });
}
