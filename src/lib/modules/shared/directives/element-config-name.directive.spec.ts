/*
 * Renders a name with the directive on it and compares the inline colour for each state of
 * inheritance. The last row has both an origin and isOrigin, and red shows that isOrigin is looked
 * at first.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { InheritData } from '#lib/config-forms/definitions/inherit-utils';
import { ElementConfigNameDirective } from './element-config-name.directive';

@Component({
  imports: [ElementConfigNameDirective],
  template: '<b [appEltName]="piece">name</b>',
  changeDetection: ChangeDetectionStrategy.Eager,
})
class NameComponent {
  readonly piece = new ConfigPiece();
}

it.each<{ inheritData: InheritData; color: string }>([
  { inheritData: { origin: '' }, color: '' },
  { inheritData: { origin: 'a' }, color: 'purple' },
  { inheritData: { origin: 'a', isOrigin: true }, color: 'red' },
])('colours the name of a piece with $inheritData', ({ inheritData, color }) => {
  const fixture = TestBed.createComponent(NameComponent);
  // Has to come before detectChanges: the directive reads the piece once, in ngOnInit.
  fixture.componentInstance.piece.inheritData = inheritData;
  fixture.detectChanges();
  expect(fixture.nativeElement.querySelector('b').style.color).toBe(color);
});
