/*
 * Runs the router with Angular's mocked location, through routes that lead from a redirection into
 * a module and on to nested outlets. `start` brings each test to the loading page, and the tests
 * navigate from there. What they check is the router's address, the browser's address, the
 * announced navigations and the log that the page component writes.
 */
import { Location } from '@angular/common';
import { provideLocationMocks } from '@angular/common/testing';
import { Component, NgModule, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, NavigationStart, ROUTES, Router, RouterOutlet, provideRouter } from '.';

/**
 * Gets "new" for each page component made and then each id it is told, so one "new" before two ids
 * means that the component stayed.
 */
const created: string[] = [];

@Component({ template: 'loading' })
class LoadingComponent {}

@Component({ template: '' })
class PageComponent {
  constructor() {
    created.push('new');
    inject(ActivatedRoute).params.subscribe(({ id }) => created.push(id));
  }
}

@Component({ selector: 'app-frame', imports: [RouterOutlet], template: '<router-outlet />' })
class FrameComponent {}

@NgModule({
  providers: [
    {
      provide: ROUTES,
      multi: true,
      useValue: [
        {
          path: '',
          component: FrameComponent,
          children: [
            { path: 'loading', component: LoadingComponent },
            { path: 'page/:id', component: PageComponent },
          ],
        },
      ],
    },
  ],
})
class LibraryModule {}

let router: Router;
let location: Location;
let starts: NavigationStart[];

beforeEach(() => {
  // The router scrolls to the top after each address it opens.
  vi.stubGlobal('scrollTo', () => {});
  created.length = 0;
  TestBed.configureTestingModule({
    providers: [
      provideLocationMocks(),
      provideRouter([
        { path: '', pathMatch: 'full', redirectTo: 'main/loading' },
        { path: 'main', loadChildren: () => LibraryModule },
      ]),
    ],
  });
  router = TestBed.inject(Router);
  location = TestBed.inject(Location);
  starts = [];
  // Subscribed before the first navigation, because the subject does not repeat earlier events.
  router.events.subscribe((start) => starts.push(start));
});
afterEach(() => vi.unstubAllGlobals());

async function start(): Promise<HTMLElement> {
  // Serves as the root here, and again as a component of the library's route. The search for
  // `app-frame` below the root therefore finds the inner one.
  const fixture = TestBed.createComponent(FrameComponent);
  fixture.autoDetectChanges();
  // Creating a fixture does not run the bootstrap listeners, so the test takes the step that
  // `provideRouter` leaves to them.
  router.initialNavigation();
  await vi.waitFor(() => expect(router.url).toBe('/main/loading'));
  // The inner outlet initializes only during change detection, and creates the loading component
  // then.
  fixture.detectChanges();
  return fixture.nativeElement as HTMLElement;
}

it('opens what the address leads to, in the outlets of the components around it', async () => {
  const screen = await start();
  expect(screen.querySelector('app-frame')?.textContent).toBe('loading');
  expect([router.url, location.path()]).toEqual(['/main/loading', '/main/loading']);
});

it.each(['home', 'fiche société', 'a/b', '50%', 'list?x=1#y', 'über;k=v', "l'été (2)"])(
  'opens "%s" as one part of the address',
  async (name) => {
    await start();
    expect(await router.navigate(['main', 'page', name])).toBe(true);
    expect(created).toEqual(['new', name]);
    // False means already shown: the written address reads back as the same parts. For instance,
    // "a/b" is written as a%2Fb and is not split.
    expect(await router.navigateByUrl(location.path())).toBe(false);
    const { segments } = router.parseUrl(router.url).root.children['primary'];
    expect(segments.at(-1)?.path).toBe(name);
  },
);

it('keeps the component when only its parameters change', async () => {
  await start();
  // Only the first text is split at slashes, so this gives the parts main, page and one.
  await router.navigate(['main/page', 'one']);
  await router.navigate(['main/page', 'two']);
  expect(created).toEqual(['new', 'one', 'two']);
});

it('opens only the last of several pages that are asked for at once', async () => {
  await start();
  const opened = ['one', 'two', 'three'].map((name) => router.navigate(['main', 'page', name]));
  // All three calls raise the router's count before any search ends. The first two then find a
  // newer number than their own and give up before showing anything.
  expect(await Promise.all(opened)).toEqual([false, false, true]);
  expect(created).toEqual(['new', 'three']);
});

it('tells on the way back which navigation had opened the page', async () => {
  await start();
  await router.navigate(['main', 'page', 'one']);
  const opened = starts.at(-1);
  await router.navigate(['main', 'page', 'two']);
  location.back();
  await vi.waitFor(() => expect(router.url).toBe('/main/page/one'));
  // The start takes number 1, the two pages 2 and 3. Going back is navigation 4, but carries the 2
  // that was kept with the address.
  expect(starts.at(-1)?.restoredState?.navigationId).toBe(opened?.id);
});

it('leaves the address of the browser alone when asked to', async () => {
  await start();
  await router.navigate(['main', 'page', 'hidden'], { skipLocationChange: true });
  expect([router.url, location.path()]).toEqual(['/main/page/hidden', '/main/loading']);
});

it('fails for an address that leads nowhere, and stays', async () => {
  await start();
  // The search ends without a destination before the router changes its address or its outlets.
  await expect(router.navigateByUrl('/main/nowhere')).rejects.toThrow('/main/nowhere');
  expect(router.url).toBe('/main/loading');
});
