/*
 * Renders a basic page with four unsorted elements and checks the order of their hosts, which
 * comes from the sort in ngOnChanges().
 */
import { Component, Input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ElementComponent } from '#lib/elements/framework/host/element.component';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';
import { PageBasic } from './page-basic.definition';

/**
 * Draws nothing, so the test depends on the host tags alone.
 */
@Component({ selector: 'app-element', template: '' })
class AnyElementComponent {
  @Input() elementDefinition!: object;
  @Input() place!: object;
}

it('shows the elements in their order, and equal ones as they are stored', () => {
  StaticConfig.config.globalConfigDecoded = {} as ProjectGlobalConfig;
  TestBed.overrideComponent(PageBasicComponent, {
    remove: { imports: [ElementComponent] },
    add: { imports: [AnyElementComponent] },
  });
  // Sorted by order: -1, 0.5, 0.5, 2. The two equal ones keep their stored sequence because the
  // sort is stable.
  const elements = [
    { id: 'last', order: 2 },
    { id: 'first', order: -1 },
    { id: 'second', order: 0.5 },
    { id: 'third', order: 0.5 },
  ];
  const fixture = TestBed.createComponent(PageBasicComponent);
  fixture.componentRef.setInput('pageDefinition', Object.assign(new PageBasic(), { elements }));
  fixture.detectChanges();

  const hosts = [...(fixture.nativeElement as HTMLElement).querySelectorAll('app-element')];
  expect(hosts.map(({ id }) => id)).toEqual(['first', 'second', 'third', 'last']);
  // The page sorts the given array itself, so 'first' has moved from index 1 to 0.
  expect(elements[0].id).toBe('first');
});
