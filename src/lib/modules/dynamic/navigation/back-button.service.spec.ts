import { Location } from '@angular/common';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { BehaviorSubject, firstValueFrom, of, throwError } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { SpecialPage } from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { platform } from '#platform';
import { BackButtonService } from './back-button.service';
import type { BackOptions } from './back-button.service';
import { openPage } from './page-address';
import { TransitionManagerService } from './transition-manager.service';

@Component({ template: '' })
class AnyPageComponent {}

const actionService = { executeActions: vi.fn(() => of('report')) };
const evalService = { getValue: vi.fn(() => of('évaluée')) };
const transitions = {
  executePageChange: vi.fn((..._change: unknown[]) => of(true)),
  leavePage: vi.fn((..._change: unknown[]) => of(null)),
};

let backButton: BackButtonService;
let router: Router;
beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'main/dynamic-page/:id', component: AnyPageComponent }]),
      { provide: ActionService, useValue: actionService },
      { provide: EvalService, useValue: evalService },
      { provide: TransitionManagerService, useValue: transitions },
    ],
  });
  backButton = TestBed.inject(BackButtonService);
  router = TestBed.inject(Router);
  StaticConfig.currentPageSpecial = new BehaviorSubject<SpecialPage>(null);
  StaticConfig.currentPage = new BehaviorSubject<PageBaseDefinition | null>(null);
  StaticConfig.config.globalConfigDecoded = { launchPage: 'home' } as never;
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.clearAllMocks();
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

/** Shows the pages one after the other, as the dynamic page does. */
async function visit(...pages: string[]): Promise<void> {
  for (const page of pages) {
    const pageData = { currentRoute: page, entryData: { from: page }, flowData: {} };
    backButton.saveInNavigationHistory(page, pageData);
    backButton.setPageData(pageData);
    await openPage(router, page);
  }
}

async function goBack(options: BackOptions = { behavior: 'default' }): Promise<string> {
  await firstValueFrom(backButton.navigateBackObs(options));
  await vi.waitFor(() => expect(router.currentNavigation()).toBeNull());
  return decodeURI(router.url);
}

const history = () => backButton.getNavigationHistory().map(({ page }) => page);

it('keeps the 50 newest pages', async () => {
  for (let page = 0; page < 51; page++) {
    backButton.saveInNavigationHistory(`${page}`, {});
  }
  expect(history()).toHaveLength(50);
  expect(history()[0]).toBe('50');
});

it.each([
  { behavior: 'default', address: 'C', left: ['B', 'A'] },
  { behavior: 'restricPages', restricPages: ['A', 'B'], address: 'A', left: [] },
  { behavior: 'restricPages', restricPages: ['D', 'B'], address: 'B', left: ['A'] },
  { behavior: 'restricPages', restricPages: ['X'], address: 'home', left: [] },
] as const)('goes back by $behavior $restricPages to $address', async (example) => {
  await visit('A', 'B', 'C', 'D');
  const address = await goBack(example as unknown as BackOptions);
  expect(address).toBe(`/main/dynamic-page/${example.address}`);
  expect(history()).toEqual(example.left);
  const leaving = { currentRoute: 'D', OriginElement: 'back-button' };
  expect(transitions.executePageChange).toHaveBeenCalledWith(leaving, '', example.address);
});

it('hands the page its old data', async () => {
  await visit('A', 'B');
  const transfer = TestBed.inject(TransferService);
  transfer.setData({ currentRoute: 'left over' });
  await goBack();
  expect(transfer.getPageData()).toEqual({
    currentRoute: 'A',
    entryData: { from: 'A' },
    flowData: {},
  });
});

it('goes home without a history, to the evaluated launch page if there is one', async () => {
  await visit('A');
  expect(await goBack()).toBe('/main/dynamic-page/home');
  StaticConfig.globalConfigDecoded.launchPageEvalute = true;
  expect(await goBack()).toBe('/main/dynamic-page/évaluée');
});

it('trims the history but navigates nowhere when the page is on screen', async () => {
  await visit('home');
  expect(await goBack()).toBe('/main/dynamic-page/home');
  expect(history()).toEqual([]);
  expect(transitions.executePageChange).not.toHaveBeenCalled();
});

it('only closes what is open over the page, whatever the page says', async () => {
  await visit('A', 'B');
  StaticConfig.currentPageSpecial.next('drawer');
  const transfer = TestBed.inject(TransferService);
  const closed: string[] = [];
  transfer.closeModal.subscribe(() => closed.push('modals'));
  transfer.closeDrawer.subscribe(() => closed.push('drawer'));

  expect(await goBack({ behavior: 'closeApp' })).toBe('/main/dynamic-page/B');

  expect(closed).toEqual(['modals', 'drawer']);
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
  expect(history()).toEqual(['B', 'A']);
});

it.each([
  { target: Config.PLATFORMS.WEB, exits: 0 },
  { target: Config.PLATFORMS.MOBILE_NATIVE, exits: 1 },
])('leaves the application on $target $exits times', async ({ target, exits }) => {
  const exit = vi.spyOn(platform.device, 'exit').mockImplementation(() => undefined);
  Config.PLATFORM_TARGET = target;
  await goBack({ behavior: 'closeApp' });
  expect(exit).toHaveBeenCalledTimes(exits);
  Config.PLATFORM_TARGET = Config.PLATFORMS.WEB;
});

it('runs the actions of the page', async () => {
  const actions = [{}] as never;
  expect(() => goBackWith(actions)).toThrow('No pageData');
  await visit('A');
  expect(await firstValueFrom(goBackWith(actions))).toBe('report');
  expect(actionService.executeActions).toHaveBeenCalledWith(actions, {
    currentRoute: 'A',
    previousPageEntryData: { from: 'A' },
    OriginElement: 'backButton',
    OriginVcRef: undefined,
  });

  function goBackWith(list: never) {
    return backButton.navigateBackObs({
      behavior: 'executeActions',
      actionList: { actions: list },
    });
  }
});

it('follows the page on screen, and logs what fails', async () => {
  backButton.navigateBack();
  expect(console.error).toHaveBeenCalledWith('navigateBack whitout currentPage data');

  StaticConfig.currentPage.next({ backButtonBehavior: 'default' } as never);
  const failure = new Error('Two elements cannot have the same usePriority');
  transitions.executePageChange.mockReturnValueOnce(throwError(() => failure));
  await visit('A', 'B');
  backButton.navigateBack();
  expect(console.error).toHaveBeenCalledWith('error during back nav', failure);
  expect(router.url).toBe('/main/dynamic-page/B');
  // Lest the next page show what the one before held.
  expect(TestBed.inject(TransferService).getDataPreserve()).toEqual({});

  StaticConfig.currentPage.next({ backButtonBehavior: 'guess' } as never);
  await visit('A', 'B');
  expect(() => backButton.navigateBack()).toThrow('behavior has to be default or restricPages');
});

it.each([
  { visited: ['A', 'B'], isOffered: true },
  { visited: ['B'], isOffered: false },
  { visited: ['A', 'home'], isOffered: false },
  { visited: ['A', 'config-manager'], isOffered: false },
])('offers a way back after $visited: $isOffered', async ({ visited, isOffered }) => {
  await visit(...visited);
  expect(backButton.checkNavigateBack()).toBe(isOffered);
});

it("follows the browser's own buttons, with the data that each page had", async () => {
  const location = TestBed.inject(Location);
  const transferService = TestBed.inject(TransferService);
  /** The page that opens takes its data, as the dynamic page does. */
  const arrive = async (page: string) => {
    await vi.waitFor(() => expect(router.url).toBe(`/main/dynamic-page/${page}`));
    const pageData = transferService.getPageData();
    backButton.saveInNavigationHistory(page, pageData);
    backButton.setPageData(pageData);
    return pageData.entryData;
  };
  router.initialNavigation();
  for (const page of ['A', 'B', 'C']) {
    transferService.setData({ currentRoute: page, entryData: { from: page } });
    await openPage(router, page);
    await arrive(page);
  }

  transferService.addFlowData('visit', { site: 12 });
  transitions.leavePage.mockImplementationOnce(() => {
    transferService.removeInFlowData('visit', 'site');
    return of(null);
  });
  location.back();
  expect(await arrive('B')).toEqual({ from: 'B' });
  expect(transferService.getFlowData()).toEqual({});
  const leaving = { currentRoute: 'C', OriginElement: 'back-button' };
  expect(transitions.leavePage).toHaveBeenCalledExactlyOnceWith(leaving, 'B');
  expect(history()).toEqual(['B', 'A']);
  location.forward();
  expect(await arrive('C')).toEqual({ from: 'C' });
  expect(history()).toEqual(['C', 'B', 'A']);
  expect(transitions.leavePage).toHaveBeenCalledOnce();
  expect(transferService.getFlowData()).toEqual({ visit: { site: 12 } });
  expect(await goBack()).toBe('/main/dynamic-page/B');
});
