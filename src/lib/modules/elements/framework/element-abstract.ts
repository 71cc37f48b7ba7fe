import { Directive, Injector, inject } from '@angular/core';
import type { AfterViewInit, OnDestroy } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';

/** What the components of blocks and questions have in common. */
@Directive()
export abstract class ElementAbstract<
  Definition extends ElementDefinitionAbstract = ElementDefinitionAbstract,
>
  implements AfterViewInit, OnDestroy
{
  /** The component made last. A template does not hand out what it makes. */
  static latest?: ElementAbstract;

  /** How deep the element is nested. */
  level!: number;

  elementDefinition!: Definition;

  protected readonly injector = inject(Injector);
  private updates?: Subscription;

  constructor() {
    ElementAbstract.latest = this;
  }

  /** Computes again what the element shows. */
  update(): void {}

  ngAfterViewInit(): void {
    if (this.elementDefinition.updateOnEvent) {
      this.updates = this.elementDefinition.updateObs.subscribe(() => this.update());
    }
  }

  ngOnDestroy(): void {
    this.updates?.unsubscribe();
  }

  getChildLevel(step = 1): number {
    return Math.trunc(Number(this.level)) + step;
  }
}
