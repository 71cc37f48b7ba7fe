/*
 * Checks how the phone page turns its type and the two height settings into a CSS height, and that
 * a drawer gets the same value as a minimum height instead.
 */
import { TestBed } from '@angular/core/testing';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { PageBasicComponent } from './page-basic.component.phone';
import { PageBasic } from './page-basic.definition';

// A plain number gets pixels, '50%' becomes a share of the screen, and an empty or absent value
// falls back to the page's own '300'. PageBasic ignores both settings.
it.each([
  { type: 'PageBasic', forceModalHeight: '90', height: '100%' },
  { type: 'PageModal', forceModalHeight: '90', height: '90px' },
  { type: 'PageModal', forceModalHeight: '', height: '300px' },
  { type: 'PageModal', forceModalHeight: '50%', height: '50dvh' },
  { type: undefined, forceModalHeight: undefined, height: '300px' },
])('is $height high as $type with "$forceModalHeight"', ({ height, ...inputs }) => {
  // The page reads transparentStatusBar from here once its view exists.
  StaticConfig.config.globalConfigDecoded = {} as ProjectGlobalConfig;
  const pageDefinition = Object.assign(new PageBasic(), { elements: [], modalHeight: '300' });
  const fixture = TestBed.createComponent(PageBasicComponent);
  Object.entries({ pageDefinition, ...inputs }).forEach(([name, value]) =>
    fixture.componentRef.setInput(name, value),
  );
  fixture.detectChanges();
  const { style } = (fixture.nativeElement as HTMLElement).children[0] as HTMLElement;
  expect(style.height).toBe(height);

  // A drawer shows its next page in the same place.
  fixture.componentRef.setInput('isInDrawer', true);
  fixture.detectChanges();
  expect([style.height, style.minHeight]).toEqual(['', height]);
  // With both heights empty nothing is left to set, except for PageBasic, whose 100% depends on
  // neither.
  fixture.componentRef.setInput('pageDefinition', { ...pageDefinition, modalHeight: '' });
  fixture.componentRef.setInput('forceModalHeight', '');
  fixture.detectChanges();
  expect(style.minHeight).toBe(inputs.type === 'PageBasic' ? '100%' : '');
});
