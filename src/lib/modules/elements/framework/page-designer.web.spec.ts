/*
 * Shows elements on a test page that has a designer and checks what reaches it: the places that
 * take elements, the elements it marks and the failures. All tests share one designer and one
 * page, so each test empties the list that it compares as a whole before it shows anything.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { TestDesigner } from './testing/test-designer';
import { useTestPage } from './testing/test-page';

const designer = new TestDesigner();
const page = useTestPage(designer);
/**
 * The condition hides this label from users, so finding it on the page proves that the designer
 * sees it whatever its condition gives.
 */
const child = { class: 'Label', object: { id: 'child', dynamicCondition: 'false' } };

it.each([
  { kind: 'Button', places: ['outer'] },
  { kind: 'GroupContainer', places: ['outer'] },
  { kind: 'OverlayContainer', places: ['outer'] },
  { kind: 'CollectionContainer', places: ['outer'] },
  { kind: 'GridContainer', places: ['outer 0 0', 'outer 0 1'], columns: '*,*', rows: '*' },
])('a designer hears where $kind takes elements, and sees the hidden ones', (values) => {
  // What remains in settings goes into the element itself, such as the columns and rows of the
  // grid, whose two columns and one row give the places 0 0 and 0 1.
  const { kind, places, ...settings } = values;
  designer.places.length = 0;
  TestBed.inject(ConfigParametersService).setConfig();
  page.show(kind, { id: 'outer', elements: [child], ...settings });

  expect(designer.places).toEqual(places);
  expect(designer.elements.get(page.element)).toBe('outer');
  expect([...designer.elements.values()]).toContain('child');
  expect(page.element.querySelector('app-label-cmp')).not.toBeNull();
});

it.each([
  { kind: 'CollectionContainer', what: 'copies' },
  { kind: 'CollectionContainer', what: 'entries', sourceType: 'pictureCollection' },
  { kind: 'ListBasic', what: 'rows', multipleTable: [] },
])('the template of a $kind without $what shows whatever stands in it', ({ kind, ...settings }) => {
  const inner = { sourceType: 'pictureCollection', evalImageCollectionSource: '["one"]' };
  const elements = [
    { class: 'Form', object: { id: 'form' } },
    { class: 'CollectionContainer', object: { id: 'inner', ...inner, elements: [child] } },
  ];
  designer.failures.length = 0;
  // Here the element is shown before setConfig, the reverse of the other tests, so the check
  // further down has to bring the page up to date.
  page.show(kind, { repeatNumber: 0, elements, ...settings });
  // Most designers open the page first.
  TestBed.inject(ConfigParametersService).setConfig();
  page.check();

  expect(designer.failures).toEqual([]);
  expect(page.findAll('.template .app-copy')).toHaveLength(1);
});

it('a designer sees the rest of a collection that has another one in it', async () => {
  const collection = (id: string, ...elements: object[]) => ({
    class: 'Collection',
    object: { id, elements },
  });
  designer.failures.length = 0;
  TestBed.inject(ConfigParametersService).setConfig();
  page.show('Form', { elements: [collection('outer', collection('inner'), child)] });
  // The label may come later than the first check. Each try has to check the page again, or the
  // expectation would keep looking at the same screen.
  await vi.waitFor(() => {
    page.check();
    expect(page.findAll('app-label-cmp').length).toBeGreaterThan(0);
  });
  expect(designer.failures).toEqual([]);
});
