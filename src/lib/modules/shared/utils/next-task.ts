/**
 * Lets the page answer its user between two long steps of a work. Timers would do so too, but a page that
 * is out of sight may wait a minute for one.
 */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
