/** The browser's own question before its tab is closed or loaded again. */
export class ClosingQuestion {
  private readonly ask = (event: Event) => event.preventDefault();

  /** Some browsers keep no page for the way back that listens all the time. */
  set isNeeded(isNeeded: boolean) {
    if (isNeeded) {
      addEventListener('beforeunload', this.ask);
    } else {
      removeEventListener('beforeunload', this.ask);
    }
  }
}
