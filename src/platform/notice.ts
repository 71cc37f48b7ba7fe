/** Shows a line of text over the page; the answered function takes it away. */
export function showNotice(text: string): () => void {
  const notice = document.createElement('div');
  notice.className = 'platform-notice';
  notice.setAttribute('role', 'status');
  notice.textContent = text;
  Object.assign(notice.style, {
    position: 'fixed',
    inset: 'auto 0 32px',
    width: 'fit-content',
    maxWidth: '80%',
    margin: '0 auto',
    padding: '12px 20px',
    border: '0',
    borderRadius: '24px',
    background: 'rgb(40 40 40 / 95%)',
    color: 'white',
    font: '16px/1.4 system-ui, sans-serif',
    textAlign: 'center',
    zIndex: '10000',
  });
  document.body.append(notice);
  // Over all open dialogs. Older browsers leave it below them.
  notice.popover = 'manual';
  notice.showPopover?.();
  return () => notice.remove();
}
