/** Teaches the test browser, which has no modal dialogs, as much of them as overlays need. */
export function useModalDialogs(): void {
  beforeAll(() => {
    HTMLDialogElement.prototype.showModal = function () {
      this.open = true;
    };
    HTMLDialogElement.prototype.close = function () {
      this.open = false;
      this.dispatchEvent(new Event('close'));
    };
  });
}
