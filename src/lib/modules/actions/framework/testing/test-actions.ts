/*
 * Lets a spec run actions against real services and a small configuration. `useActions` registers
 * hooks that build the services and the static configuration before each test and reset them
 * afterwards; `execute` then builds an action with `createAction`, subscribes to it and gathers
 * what it emits in an `Outcome`. Much of this state is static and shared, so a spec calls
 * `useActions` at its top level, before its own hooks, and makes actions only inside tests.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, defer } from 'rxjs';
import { ActionModule } from '#lib/base/action.module';
import { DynamicModule } from '#lib/base/dynamic.module';
import { noteVisit } from '#lib/actions/framework/visit';
import type { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ServiceAccessorService } from '#lib/base/services/service-accessor.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState, SpecialPage } from '#lib/config-management/model/state/static-config';
import type { StoredPiece } from '#lib/documents/config-document';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { BUILD_PLATFORM } from '#variant/elements/framework/testing/build-platform';

/** What an action gave so far. */
export interface Outcome {
  reports: ActionReport[];
  isFinished: boolean;
  /**
   * Set when the stream fails or when `execute` of the action throws; `isFinished` then stays
   * false.
   */
  error?: unknown;
}

/** Makes an action as a configuration holds it. */
export function createAction(name: string, values: Record<string, unknown> = {}): Action {
  // `values` is spread last, so an `id` among them replaces the default, which is the action's
  // name.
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
  // Ties the run to the visit in which it starts. A run that is not noted counts as part of the
  // present visit, so `hasUserLeft` would stay false after a later `beginVisit`.
  noteVisit(context);
  // `defer` turns an exception thrown by `execute` itself into an `error` notification, so that it
  // lands in the outcome too.
  defer(() => action.execute(new ActionsReport(), context)).subscribe({
    next: (report) => outcome.reports.push(report),
    error: (error) => (outcome.error = error),
    complete: () => (outcome.isFinished = true),
  });
  // The object is handed out while the action may still be running: a test that advances its
  // timers afterwards sees the reports appear in it.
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
        provideChecks(),
        provideRouter(
          ['dynamic-page/:id', 'scan-test'].map((path) => ({ path: `main/${path}`, children: [] })),
        ),
        provideTranslateService({ lang: 'en' }),
      ],
    });
    // Asked for only so that it gets created; the result is not used here.
    TestBed.inject(ServiceAccessorService);
    StaticConfig.currentPageSpecial = new BehaviorSubject<SpecialPage>(null);
    StaticConfig.currentState = new BehaviorSubject({} as CurrentState);
    // Only the raw pages are filled in, hence the cast past the full type.
    StaticConfig.config.configVersion = { configRaw: { pages } } as never;
    StaticConfig.config.globalConfigDecoded = StaticDecoder.createClass('ProjectGlobalConfig', {});
  });
  afterEach(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
    // Static fields outlive the `TestBed`, so the service instances of one test would otherwise
    // still be there in the next.
    StaticServiceAccessor.instanciatedServices.clear();
    StaticConfig.config = StaticConfig.getBaseEmpty();
    Config.PLATFORM_TARGET = Config.PLATFORMS.WEB;
  });
}
