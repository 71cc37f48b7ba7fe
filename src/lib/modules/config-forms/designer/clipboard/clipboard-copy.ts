/** The designer's one way to put a text on the clipboard, which works without https too. */
export class ClipboardCopy {
  static copy(text: string): void {
    const input = document.getElementById('clipboardCopy') as HTMLTextAreaElement;
    const pressed = document.activeElement as HTMLElement | null;
    input.style.display = 'inline';
    input.value = text;
    input.select();
    document.execCommand('copy');
    setTimeout(() => {
      input.value = '';
      input.style.display = 'none';
      // Whoever works with the keyboard goes on from here.
      pressed?.focus({ preventScroll: true });
    });
  }
}
