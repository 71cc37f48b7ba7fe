/*
 * Renders each kind of container in the designer's configuration with one label inside, and checks
 * the attributes that its drop zone carries. The title, the filter, the level, the target and the
 * order of the children are read from the rendered page.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { useTestPage } from './testing/test-page';

const page = useTestPage();

// The designer finds out by these where an element may be dropped, and what it then stands after.
it.each([
  { kind: 'Button', title: 'BUTTON', zone: 'verticalDropZone', filter: 'onlyBlocks', level: '3' },
  { kind: 'GroupContainer', title: 'GROUP CONTAINER', zone: 'verticalDropZone', level: '3' },
  { kind: 'OverlayContainer', title: 'OVERLAY CONTAINER', zone: 'verticalDropZone', level: '3' },
  {
    kind: 'CollectionContainer',
    title: 'COLLECTION CONTAINER',
    zone: 'verticalDropZone',
    filter: 'onlyBlocks',
    level: '3',
  },
  { kind: 'GridContainer', title: 'GRID CONTAINER', zone: 'gridDropZone', level: '4' },
])('a $kind offers its place in the designer', ({ kind, title, zone, filter = '', level }) => {
  TestBed.inject(ConfigParametersService).setConfig();
  const child = { class: 'Label', object: { id: 'child', text: 'greeting' } };
  page.show(kind, { id: 'outer', elements: [child] }, { level: 3 });

  const place = page.find(`[${zone}]`);
  expect(page.find('.element-name').textContent.trim()).toBe(`${title} outer`);
  expect(place.getAttribute(zone)).toBe(filter);
  // The page is shown at level 3; only the grid's zone reports one more.
  expect(place.getAttribute('level')).toBe(level);
  // A zone names its element by `target`, or else by its own id.
  expect(place.getAttribute('target') ?? place.id).toBe('outer');
  const childIds = [...place.children].map(({ id }) => id).filter(Boolean);
  // The place before the first child has to come first, named after the zone's own id, which may
  // differ from `outer`.
  expect(childIds).toEqual([`first-place-container-${place.id}`, 'child']);
});
