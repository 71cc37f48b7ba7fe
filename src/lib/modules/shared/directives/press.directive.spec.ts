/*
 * Sends made-up pointer and click events to a button inside a pressable row and compares the order
 * in which the button and the row were told. Fake timers let the wait for a long press pass at
 * once, so they have to be in place before the pointerdown that starts it.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { PressDirective } from './press.directive';

@Component({
  imports: [PressDirective],
  template: `
    <div
      [hasLongPress]="hasLongPress"
      (appPress)="told.push('tap')"
      (longPress)="told.push('long press')"
    >
      <button type="button" (click)="told.push('button')">Open</button>
    </div>
  `,
})
class RowComponent {
  hasLongPress = true;
  told: string[] = [];
}

describe('a press', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  // The limit lies between 300 and 600 ms. A movement of 3 pixels is within the 10 allowed and the
  // timer runs on; 30 stops it, so the click counts as a tap.
  it.each([
    { press: 'a short one', time: 300, told: ['button', 'tap'] },
    { press: 'a long one', time: 600, told: ['long press'] },
    {
      press: 'a long one where there is none',
      time: 600,
      hasLongPress: false,
      told: ['button', 'tap'],
    },
    { press: 'one that trembles', time: 600, movement: 3, told: ['long press'] },
    { press: 'one that scrolls', time: 600, movement: 30, told: ['button', 'tap'] },
  ])('tells $press as $told', ({ time, movement = 0, hasLongPress = true, told }) => {
    const fixture = TestBed.createComponent(RowComponent);
    fixture.componentInstance.hasLongPress = hasLongPress;
    fixture.detectChanges();
    const button = fixture.nativeElement.querySelector('button');
    const send = (type: string, clientX = 0) =>
      button.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, clientX }));
    send('pointerdown');
    send('pointermove', movement);
    vi.advanceTimersByTime(time);
    send('pointerup');
    button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
    expect(fixture.componentInstance.told).toEqual(told);
  });

  it('leaves the keyboard alone after a long press that ended elsewhere', () => {
    const fixture = TestBed.createComponent(RowComponent);
    fixture.detectChanges();
    const button = fixture.nativeElement.querySelector('button');
    button.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, isPrimary: true }));
    vi.advanceTimersByTime(600);
    // click() has a detail of 0, as a key press does, so it passes although isLong is still set.
    button.click();
    expect(fixture.componentInstance.told).toEqual(['long press', 'button', 'tap']);
  });
});
