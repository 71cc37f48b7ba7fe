/** Holds the notices on screen, the newest at the bottom. */
const stack = document.createElement('div');
stack.popover = 'manual';
Object.assign(stack.style, {
  position: 'fixed',
  inset: 'auto 0 calc(32px + env(safe-area-inset-bottom))',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: '8px',
  width: 'auto',
  margin: '0',
  padding: '0',
  border: '0',
  background: 'none',
  pointerEvents: 'none',
  zIndex: '10000',
});

/**
 * Shows a line of text over the page; the answered function takes it away. Whoever presses again and again
 * reads it once.
 */
export function showNotice(text: string): () => void {
  [...stack.children].find(({ textContent }) => textContent === text)?.remove();
  const notice = document.createElement('div');
  notice.className = 'platform-notice';
  notice.setAttribute('role', 'status');
  notice.textContent = text;
  Object.assign(notice.style, {
    maxWidth: '80%',
    padding: '12px 20px',
    borderRadius: '24px',
    background: 'rgb(40 40 40 / 95%)',
    color: 'white',
    font: '16px/1.4 system-ui, sans-serif',
    textAlign: 'center',
  });
  stack.append(notice);
  // Put in anew, the stack stands over all open dialogs. Older browsers leave it below them.
  document.body.append(stack);
  stack.showPopover?.();
  return () => {
    notice.remove();
    if (!stack.hasChildNodes()) {
      stack.remove();
    }
  };
}
