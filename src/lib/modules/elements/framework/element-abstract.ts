/*
 * Lets element components refresh on events: once the view is ready, an element whose definition
 * asks for it calls `update` on each signal, until it is destroyed.
 */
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
  elementDefinition!: Definition;

  protected readonly injector = inject(Injector);
  private updates?: Subscription;

  /** Computes again what the element shows. */
  update(): void {}

  ngAfterViewInit(): void {
    // The host sets the definition after construction and before the first check, so a constructor
    // would be too early to read it.
    if (this.elementDefinition.updateOnEvent) {
      this.updates = this.elementDefinition.updateObs.subscribe(() => this.update());
    }
  }

  ngOnDestroy(): void {
    this.updates?.unsubscribe();
  }
}
