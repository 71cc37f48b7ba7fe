import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { KindComponent } from '#lib/config-management/model/registries/kind-component';

type WaitingElement = ElementDefinitionAbstract & { kindComponent: KindComponent };

/** Whether nobody misses what shows an element before it is seen, nor the elements in it. */
export function canWait(element: ElementDefinitionAbstract): element is WaitingElement {
  const { elements = [] } = element as { elements?: ElementDefinitionAbstract[] };
  return !!element.kindComponent?.canWait && canAllWait(elements);
}

/** Conditions are asked when the page opens. */
export function canAllWait(elements: ElementDefinitionAbstract[]): boolean {
  return elements.every((element) => !element.dynamicCondition && canWait(element));
}
