import { TIMERS } from '#lib/shared/timers';

const PRESSABLE = 'button, a, label, .pressable';
/** How far from the first press a finger lands again, in pixels. */
const REACH = 25;

/**
 * Knows the second press of a double tap. It meant what the first one did: where it finds something else under
 * the finger, such as a button of the next page or the row that has moved up, it counts for nothing.
 */
class DoubleTap {
  /** Whether the present press is the second one. */
  isSecond = false;

  private first?: { press: MouseEvent; target: Element | null };
  private time = 0;
  private isStray = false;

  /** Follows all presses from now on. Best called outside the zone, which would check the page for each. */
  start(): void {
    document.addEventListener('click', this.follow, { capture: true });
  }

  private readonly follow = (press: MouseEvent): void => {
    // A label hands its press on to its field.
    if (press.timeStamp !== this.time) {
      this.time = press.timeStamp;
      this.judge(press);
    }
    if (this.isStray) {
      press.preventDefault();
      press.stopPropagation();
    }
  };

  private judge(press: MouseEvent): void {
    const target = (press.target as Element).closest(PRESSABLE);
    this.isSecond = !!this.first && isRepeated(press) && isNear(press, this.first.press);
    this.isStray = this.isSecond && target !== this.first?.target;
    if (!this.isSecond) {
      this.first = { press, target };
    }
  }
}

export const doubleTap = new DoubleTap();

/** The presses of a mouse are counted, those of a finger only on some phones. A key has none. */
function isRepeated({ detail, pointerType }: Partial<PointerEvent>): boolean {
  return detail !== 0 && (detail !== 1 || pointerType === 'touch');
}

function isNear(press: MouseEvent, first: MouseEvent): boolean {
  const distance = Math.hypot(press.clientX - first.clientX, press.clientY - first.clientY);
  return press.timeStamp - first.timeStamp < TIMERS.doubleTap && distance < REACH;
}
