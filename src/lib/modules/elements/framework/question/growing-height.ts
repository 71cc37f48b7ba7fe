/** Older browsers give a field the height of its text only when they are told. */
const NEEDS_HELP = globalThis.CSS?.supports('field-sizing: content') === false;

/** Answers what gives the field, which takes one line else, the height of its present text. */
export function growWithText(field: HTMLElement): () => void {
  if (!NEEDS_HELP || !(field instanceof HTMLTextAreaElement)) {
    return () => undefined;
  }
  const grow = () => {
    field.style.height = 'auto';
    const border = field.offsetHeight - field.clientHeight;
    field.style.height = `${field.scrollHeight + border}px`;
  };
  // It needs more lines when it gets narrower, and has no size before it is on the screen.
  let width = 0;
  new ResizeObserver(() => {
    if (field.offsetWidth !== width) {
      width = field.offsetWidth;
      grow();
    }
  }).observe(field);
  return grow;
}
