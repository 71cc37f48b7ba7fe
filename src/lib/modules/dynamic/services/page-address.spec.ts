import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { isPageShown, openPage } from './page-address';

@Component({ template: '' })
class AnyPageComponent {}

it.each(['home', 'fiche société', 'a/b', '50%', 'list?x=1#y', 'über;k=v'])(
  'opens the page "%s" and knows that it is shown',
  async (route) => {
    TestBed.configureTestingModule({
      providers: [provideRouter([{ path: '**', component: AnyPageComponent }])],
    });
    const router = TestBed.inject(Router);

    await openPage(router, route);

    expect(isPageShown(router, route)).toBe(true);
    expect(isPageShown(router, 'another')).toBe(false);
  },
);
