/*
 * Each outlet shows one entry of the router's `shown` list, chosen by how deeply the outlet is
 * nested. It registers with the router, which calls `show` after opening an address. The component
 * it creates gets an injector with its parameters and the next depth, from which an outlet inside
 * it finds its own entry.
 */
import { Directive, InjectionToken, Injector, ViewContainerRef, inject } from '@angular/core';
import type { ComponentRef, OnDestroy, OnInit } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { Observable } from 'rxjs';
import { Router } from './router';
import type { Outlet } from './router';
import type { Shown } from './routes';

/** What the address says to the component that it shows. */
export abstract class ActivatedRoute {
  abstract readonly params: Observable<Record<string, string>>;
}

const DEPTH = new InjectionToken('in how many outlets this one stands', { factory: () => 0 });

/** Shows behind itself what the address names. A component that stays is told the new parameters. */
@Directive({ selector: 'router-outlet' })
export class RouterOutlet implements Outlet, OnInit, OnDestroy {
  private readonly place = inject(ViewContainerRef);
  private readonly router = inject(Router);
  private readonly depth = inject(DEPTH);
  private shown?: Shown;
  private component?: ComponentRef<unknown>;
  private parameters = new BehaviorSubject<Record<string, string>>({});

  ngOnInit(): void {
    this.router.outlets.add(this);
    // An outlet inside a component that was just created comes up after the address was opened, so
    // it looks up its entry itself.
    this.show();
  }

  ngOnDestroy(): void {
    this.router.outlets.delete(this);
  }

  show(): void {
    const next = this.router.shown.at(this.depth);
    // Routes are compared as objects: going from page/one to page/two keeps the component, as both
    // match the same route. Without an entry before and now, nothing happens either.
    const stays = next?.route === this.shown?.route;
    this.shown = next;
    if (!stays) {
      this.component?.destroy();
      this.component = next && this.create(next);
    } else if (next) {
      this.parameters.next(next.parameters);
    }
  }

  private create({ component, parameters, injector }: Shown): ComponentRef<unknown> {
    // A new subject for each component: it hands over the current parameters on subscribing, and a
    // destroyed component hears nothing of its successor's.
    this.parameters = new BehaviorSubject(parameters);
    const created = this.place.createComponent(component, {
      environmentInjector: injector,
      injector: Injector.create({
        providers: [
          { provide: ActivatedRoute, useValue: { params: this.parameters } },
          { provide: DEPTH, useValue: this.depth + 1 },
        ],
        parent: this.place.injector,
      }),
    });
    created.changeDetectorRef.markForCheck();
    return created;
  }
}
