/** Shows whoever edits a project's files what is wrong in them, over the page, which works without it. */
export function showFaults(faults: readonly string[]): void {
  const id = 'project-faults';
  document.getElementById(id)?.remove();
  const note = document.createElement('pre');
  note.id = id;
  note.setAttribute('role', 'alert');
  note.style.cssText =
    'position:fixed;z-index:9999;inset:auto 0 0;max-height:40%;overflow:auto;margin:0;padding:12px 56px 12px 16px;' +
    'font:13px/1.5 monospace;white-space:pre-wrap;color:#fff;background:#7a1712';
  note.textContent = faults.join('\n');
  const close = document.createElement('button');
  close.type = 'button';
  close.textContent = '✕';
  close.setAttribute('aria-label', 'OK');
  close.style.cssText = 'position:absolute;inset:0 0 auto auto;color:inherit;background:none';
  close.onclick = () => note.remove();
  note.append(close);
  document.body.append(note);
}
