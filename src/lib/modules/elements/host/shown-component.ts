import { createComponent } from '@angular/core';
import type { EnvironmentInjector, Injector, Type, ViewRef } from '@angular/core';
import { ElementAbstract } from '#lib/elements/framework/element-abstract';
import { ELEMENT_TEMPLATES } from './element-templates';

/** The component of an element's kind, and the view by which it is checked. */
export interface ShownComponent<Component> {
  component: Component;
  view: ViewRef;
}

/** Makes a component at the end of the host. Who does so checks and destroys it too. */
export function showComponent<Component extends ElementAbstract>(
  type: Type<Component>,
  host: HTMLElement,
  elementInjector: Injector,
  environmentInjector: EnvironmentInjector,
): ShownComponent<Component> {
  const template = environmentInjector.get(ELEMENT_TEMPLATES).get(type);
  if (template) {
    const view = template.createEmbeddedView({});
    host.append(...view.rootNodes);
    return { view, component: ElementAbstract.latest as Component };
  }
  const { hostView, location, instance } = createComponent(type, {
    environmentInjector,
    elementInjector,
  });
  host.append(location.nativeElement);
  return { view: hostView, component: instance };
}
