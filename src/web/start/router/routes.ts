import { InjectionToken, createNgModule } from '@angular/core';
import type { EnvironmentInjector, Type } from '@angular/core';

/** What an address shows. Its first parts belong to the route, the rest to its children. */
export interface Route {
  /** A part that begins with a colon takes any text, under that name. */
  path: string;
  /** Takes only an address that ends with the path. */
  pathMatch?: 'full';
  redirectTo?: string;
  component?: Type<unknown>;
  loadComponent?: () => Promise<Type<unknown>>;
  children?: Routes;
  /** A module that provides routes of its own, and services for their components. */
  loadChildren?: () => Type<unknown>;
}
export type Routes = Route[];

export const ROUTES = new InjectionToken<Routes[]>('routes');

/** A component that an address shows, in the outlet of the one before. */
export interface Shown {
  route: Route;
  component: Type<unknown>;
  parameters: Record<string, string>;
  injector: EnvironmentInjector;
}

export interface Destination {
  /** After all redirections. */
  path: string[];
  shown: Shown[];
}

/** Finds what an address shows. */
export class RouteFinder {
  private readonly modules = new Map<Route, EnvironmentInjector>();

  constructor(private readonly injector: EnvironmentInjector) {}

  async find(path: string[]): Promise<Destination | null> {
    const found = await this.findIn(this.injector, path);
    return typeof found === 'string'
      ? this.find(found.split('/'))
      : found && { path, shown: found };
  }

  /** Answers the components from the outermost on, or where the address leads instead. */
  private async findIn(
    injector: EnvironmentInjector,
    path: string[],
    routes = injector.get(ROUTES).flat(),
  ): Promise<Shown[] | string | null> {
    for (const route of routes) {
      const parameters = match(route, path);
      if (!parameters) {
        continue;
      }
      if (route.redirectTo !== undefined) {
        return route.redirectTo;
      }
      const rest = path.slice(split(route.path).length);
      const own = route.loadChildren ? this.openModule(route, injector) : injector;
      const children = route.loadChildren
        ? await this.findIn(own, rest)
        : await this.findIn(own, rest, route.children ?? []);
      if (typeof children === 'string') {
        return children;
      }
      if (!children && rest.length > 0) {
        continue;
      }
      const component = route.component ?? (await route.loadComponent?.());
      return [
        ...(component ? [{ route, component, parameters, injector: own }] : []),
        ...(children ?? []),
      ];
    }
    return null;
  }

  /** It stays, with its services, for as long as the application runs. */
  private openModule(route: Route, parent: EnvironmentInjector): EnvironmentInjector {
    const opened =
      this.modules.get(route) ?? createNgModule(route.loadChildren!(), parent).injector;
    this.modules.set(route, opened);
    return opened;
  }
}

/** Answers the parameters, or null when the path begins otherwise. */
function match({ path, pathMatch }: Route, parts: string[]): Record<string, string> | null {
  const wanted = split(path);
  const isLongEnough =
    pathMatch === 'full' ? parts.length === wanted.length : parts.length >= wanted.length;
  if (!isLongEnough || !wanted.every((each, index) => each[0] === ':' || each === parts[index])) {
    return null;
  }
  const names = wanted.flatMap((each, index) =>
    each[0] === ':' ? [[each.slice(1), parts[index]]] : [],
  );
  return Object.fromEntries(names) as Record<string, string>;
}

function split(path: string): string[] {
  return path.split('/').filter(Boolean);
}
