import { Directive, ElementRef, Input, Renderer2, inject } from '@angular/core';
import type { DoCheck, OnChanges, OnDestroy, SimpleChanges } from '@angular/core';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { Place } from '#lib/elements/framework/place';
import { ElementHost, HostSurroundings } from './element-host';

/**
 * Shows elements one after the other, all in the same place. It stands on an `ng-container` and makes
 * their hosts itself: a template that did so would take as long as the rest of a large page.
 */
@Directive({ selector: 'ng-container[appElements]' })
export class ElementsDirective implements OnChanges, DoCheck, OnDestroy {
  /** The list may change in place, or be another one at each check. */
  @Input({ required: true }) appElements!: ElementDefinitionAbstract[];
  @Input({ required: true }) place!: Place;

  private readonly end = inject<ElementRef<Comment>>(ElementRef).nativeElement;
  /** Gives the hosts the marks by which the styles of the component around them know them. */
  private readonly renderer = inject(Renderer2);
  private readonly surroundings = new HostSurroundings();
  private hosts: ElementHost[] = [];

  ngOnChanges({ place }: SimpleChanges): void {
    // Whatever an element starts when it is updated ends with another check.
    for (const host of place ? this.hosts : []) {
      host.place = this.place;
      host.update();
    }
  }

  ngDoCheck(): void {
    const elements = this.appElements;
    const isSame =
      elements.length === this.hosts.length &&
      elements.every((element, index) => element === this.hosts[index].elementDefinition);
    if (!isSame) {
      this.followList(elements);
    }
    this.hosts.forEach((host) => host.check());
  }

  ngOnDestroy(): void {
    this.hosts.forEach(remove);
  }

  private followList(elements: ElementDefinitionAbstract[]): void {
    const leftHosts = new Set(this.hosts);
    const hostsByElement = new Map(this.hosts.map((host) => [host.elementDefinition, host]));
    this.hosts = elements.map((element) => {
      const known = hostsByElement.get(element);
      return known && leftHosts.delete(known) ? known : this.createHost(element);
    });
    leftHosts.forEach(remove);
    let next: Node = this.end;
    for (const { host } of this.hosts.toReversed()) {
      if (host.nextSibling !== next) {
        this.end.parentNode?.insertBefore(host, next);
      }
      next = host;
    }
  }

  private createHost(element: ElementDefinitionAbstract): ElementHost {
    const node = this.renderer.createElement('app-element') as HTMLElement;
    if (element.id !== null) {
      node.id = element.id;
    }
    const host = new ElementHost(node, this.surroundings);
    host.elementDefinition = element;
    host.place = this.place;
    host.update();
    return host;
  }
}

function remove(host: ElementHost): void {
  host.destroy();
  host.host.remove();
}
