/*
 * Copies a text with execCommand replaced, then checks that the field is emptied and hidden and
 * that the button has the focus again.
 */
import { ClipboardCopy } from './clipboard-copy';

it('copies a text, and leaves the keyboard where it was', async () => {
  document.body.innerHTML = '<button></button><textarea id="clipboardCopy"></textarea>';
  const [button, input] = document.body.children as unknown as [HTMLElement, HTMLTextAreaElement];
  let copied = '';
  document.execCommand = () => {
    // In a browser, what is selected has the focus.
    input.focus();
    copied = input.value;
    return true;
  };
  button.focus();
  ClipboardCopy.copy('text');
  expect(copied).toBe('text');
  // The field is emptied and hidden in a timeout, after copy has returned.
  await vi.waitFor(() => expect(input.style.display).toBe('none'));
  expect(input.value).toBe('');
  expect(document.activeElement).toBe(button);
});
