/*
 * Ties Angular's lifecycle to a host: a changed input updates it, each change detection pass
 * checks it afterwards, and the directive's end destroys it.
 */
import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { DoCheck, OnChanges, OnDestroy } from '@angular/core';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { Place } from '#lib/elements/framework/place';
import { ElementHost, HostSurroundings } from './element-host';

/** Shows an element that stands by itself. */
@Directive({ selector: 'app-element' })
export class ElementComponent extends ElementHost implements OnChanges, DoCheck, OnDestroy {
  /**
   * `declare` emits no field here, which could otherwise hide what the base class has set.
   */
  @Input({ required: true }) declare elementDefinition: ElementDefinitionAbstract;
  @Input({ required: true }) declare place: Place;

  constructor() {
    // A lone element has surroundings of its own, whereas ElementsDirective shares one among its
    // hosts.
    super(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, new HostSurroundings());
  }

  ngOnChanges(): void {
    this.update();
  }

  ngDoCheck(): void {
    this.check();
  }

  ngOnDestroy(): void {
    this.destroy();
  }
}
