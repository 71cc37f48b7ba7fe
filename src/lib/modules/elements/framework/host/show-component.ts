import { createComponent } from '@angular/core';
import type { ComponentRef, EnvironmentInjector, Injector, Type } from '@angular/core';

/** Makes a component at the end of the host. Who does so checks and destroys it too. */
export function showComponent<Component>(
  type: Type<Component>,
  host: HTMLElement,
  elementInjector: Injector,
  environmentInjector: EnvironmentInjector,
): ComponentRef<Component> {
  const component = createComponent(type, { environmentInjector, elementInjector });
  host.append(component.location.nativeElement);
  return component;
}
