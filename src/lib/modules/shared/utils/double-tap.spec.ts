/*
 * Sends clicks made by hand through the one `doubleTap` listener on the document, and checks which
 * of them count as a second press and which get through to the page. Each example makes two
 * presses on the same button, then one on the button and one on a field.
 */
import { doubleTap } from './double-tap';

/** Each example begins long after the one before. */
let start = 0;
beforeAll(() => doubleTap.start());
beforeEach(() => (start += 10_000));

it.each([
  { press: 'a counted one of a mouse', values: { detail: 2 }, isSecond: true },
  { press: 'one of a finger that no phone counts', isSecond: true },
  { press: 'one of a finger that lands elsewhere', values: { clientY: 60 }, isSecond: false },
  { press: 'a later one of a finger', time: 500, isSecond: false },
  { press: 'another one of a mouse', values: { pointerType: 'mouse' }, isSecond: false },
  { press: 'one of a key', values: { detail: 0, pointerType: '' }, isSecond: false },
])('$press belongs to the press before: $isSecond', ({ values, time = 150, isSecond }) => {
  document.body.innerHTML = '<button>Remove</button><label>All <input type="checkbox"></label>';
  const [row, field] = document.querySelectorAll<HTMLElement>('button, input');
  const pressed: EventTarget[] = [];
  document.body.onclick = ({ target }) => pressed.push(target as Element);
  const press = (target: Element, timeStamp: number, others?: PointerEventInit) => {
    const finger = { detail: 1, pointerType: 'touch', clientX: 5, clientY: 5, bubbles: true };
    const event = new PointerEvent('click', { ...finger, ...others });
    // An own property hides the event's real time, so the gap is exactly 150 or 500 ms against the
    // limit of 400.
    target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
    return doubleTap.isSecond;
  };

  expect(press(row, start)).toBe(false);
  expect(press(row, start + time, values)).toBe(isSecond);
  // A second press on the same target passes, even where it counts as a repeat.
  expect(pressed).toEqual([row, row]);

  // After 3 seconds this press begins a new pair.
  press(row, start + 3000);
  press(field, start + 3000 + time, values);
  // The first three entries are the button's. A second press on the field has another target, so
  // it is stopped before the body hears of it.
  expect(pressed.slice(3)).toEqual(isSecond ? [] : [field]);
});
