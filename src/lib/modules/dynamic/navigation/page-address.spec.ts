import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { Subject } from 'rxjs';
import { isPageShown, openPage, openPageWhenReady } from './page-address';

@Component({ template: '' })
class AnyPageComponent {}

let router: Router;
beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: 'main/dynamic-page/:id', component: AnyPageComponent }])],
  });
  router = TestBed.inject(Router);
});

it.each(['home', 'fiche société', 'a/b', '50%', 'list?x=1#y', 'über;k=v'])(
  'opens the page "%s" and knows that it is shown',
  async (route) => {
    await openPage(router, route);

    expect(isPageShown(router, route)).toBe(true);
    expect(isPageShown(router, 'another')).toBe(false);
  },
);

it('opens pages as they are ready, but none that was asked for before the one on screen', () => {
  const navigate = vi.spyOn(router, 'navigate').mockResolvedValue(true);
  const opened = () => navigate.mock.calls.splice(0).map(([commands]) => commands.at(-1));
  const request = () => {
    const routes = new Subject<string>();
    const answers: unknown[] = [];
    openPageWhenReady(router, routes).subscribe({
      next: (answer) => answers.push(answer),
      complete: () => answers.push('end'),
    });
    return { routes, answers };
  };
  const [first, second, third] = [request(), request(), request()];

  second.routes.next('second');
  expect(first).toMatchObject({ answers: [null, 'end'], routes: { observed: false } });
  first.routes.next('first');
  third.routes.next('third');
  third.routes.next('and on');

  expect(opened()).toEqual(['second', 'third', 'and on']);
  expect([second.answers, third.answers]).toEqual([['second'], ['third', 'and on']]);
});
