/*
 * Gives a device its globals for one run, with a `fetch` and a `setTimeout` that fall silent once
 * `end` is called. An ended life can't begin again, since nothing resets `isOver`; a restart needs
 * a new instance.
 */
import { setDeviceGlobals } from '../device-globals.ts';

/** One run of the application on a device. When it ends, whatever waits there waits for ever. */
export class Life {
  private isOver = false;
  private isOnline = true;

  begin(): void {
    const { fetch, setTimeout } = globalThis;
    setDeviceGlobals({
      clearTimeout,
      setInterval,
      clearInterval,
      fetch: (...request: Parameters<typeof fetch>) =>
        this.wait(this.isOnline ? fetch(...request) : Promise.reject(new TypeError('offline'))),
      setTimeout: (ring: () => void, milliseconds?: number) =>
        setTimeout(() => this.isOver || ring(), milliseconds),
    });
  }

  setOnline(isOnline: boolean): void {
    this.isOnline = isOnline;
  }

  end(): void {
    this.isOver = true;
  }

  /**
   * After the end the promise neither resolves nor rejects, even for a request sent before it.
   */
  private wait<Answer>(answer: Promise<Answer>): Promise<Answer> {
    return new Promise((resolve, reject) => {
      answer.then(
        (value) => this.isOver || resolve(value),
        (error) => this.isOver || reject(error),
      );
    });
  }
}
