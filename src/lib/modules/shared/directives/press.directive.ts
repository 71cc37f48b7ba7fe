import { Directive, ElementRef, EventEmitter, Input, NgZone, Output, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { TIMERS } from '#lib/shared/timers';

/** A finger never rests quite still, and a moving one scrolls. In pixels. */
const MOST_MOVEMENT = 10;

/** Tells taps on an element from long presses, which no tap follows. */
@Directive({ selector: '[appPress]', host: { '(click)': 'appPress.emit($event)' } })
export class PressDirective implements OnDestroy {
  @Output() readonly appPress = new EventEmitter<Event>();
  @Output() readonly longPress = new EventEmitter<void>();
  /** Without it a press may take as long as it likes, and is a tap. */
  @Input() hasLongPress = false;

  private readonly zone = inject(NgZone);
  private start?: PointerEvent;
  private timer?: ReturnType<typeof setTimeout>;
  private isLong = false;

  constructor() {
    const { nativeElement: element } = inject<ElementRef<HTMLElement>>(ElementRef);
    const stop = () => this.stop();
    // Most presses are taps or begin to scroll, and no screen has to follow them.
    this.zone.runOutsideAngular(() => {
      element.addEventListener('pointerdown', (event) => this.begin(event));
      element.addEventListener('pointermove', (event) => this.follow(event));
      element.addEventListener('pointerup', stop);
      element.addEventListener('pointercancel', stop);
      element.addEventListener('contextmenu', (event) => this.replaceMenu(event));
      element.addEventListener('click', (event) => this.endLongPress(event), { capture: true });
    });
  }

  ngOnDestroy(): void {
    this.stop();
  }

  private begin(event: PointerEvent): void {
    this.stop();
    this.isLong = false;
    if (this.hasLongPress && event.isPrimary && event.button === 0) {
      this.start = event;
      this.timer = setTimeout(() => this.tellLongPress(), TIMERS.longPress);
    }
  }

  private follow({ clientX, clientY }: PointerEvent): void {
    const { start } = this;
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > MOST_MOVEMENT) {
      this.stop();
    }
  }

  /** A touch screen asks for its menu when it has seen a long press itself, a little sooner or later. */
  private replaceMenu(event: Event): void {
    if (this.start) {
      this.tellLongPress();
    }
    if (this.isLong) {
      event.preventDefault();
    }
  }

  /** The click that ends a long press belongs to it, also on a button. One from the keyboard counts no clicks. */
  private endLongPress(event: MouseEvent): void {
    if (this.isLong && event.detail > 0) {
      event.stopPropagation();
      event.preventDefault();
    }
    this.isLong = false;
  }

  private tellLongPress(): void {
    this.stop();
    this.isLong = true;
    this.awaitEnd();
    this.zone.run(() => this.longPress.emit());
  }

  /** A dialog that opens under the finger would take the click that ends the press for one of its own. */
  private awaitEnd(): void {
    const ending = new AbortController();
    const options = { capture: true, signal: ending.signal };
    document.addEventListener('pointerdown', () => ending.abort(), options);
    document.addEventListener(
      'click',
      (event) => {
        ending.abort();
        this.endLongPress(event);
      },
      options,
    );
  }

  private stop(): void {
    clearTimeout(this.timer);
    this.start = undefined;
  }
}
