import type { FastifyInstance } from 'fastify';

/** In milliseconds. */
const LONGEST_ANSWER = 5000;
const LOOK_FOR_PARENT = 500;

/** Closes the servers, and with them their databases, when somebody stops the program. */
export function closeAtEnd(servers: FastifyInstance[]): void {
  let isClosing = false;
  const close = () => {
    // Ctrl+C comes twice: from the terminal, and from npm.
    if (isClosing) {
      return;
    }
    isClosing = true;
    // Browsers hold on to their connections.
    setInterval(() => servers.forEach(({ server }) => server.closeIdleConnections()), 100);
    // Whoever sends a film comes again: the others shouldn't wait for him.
    setTimeout(() => servers.forEach(({ server }) => server.closeAllConnections()), LONGEST_ANSWER);
    void Promise.all(servers.map((server) => server.close())).finally(() => process.exit());
  };
  // The last one is that of a window that closes.
  ['SIGINT', 'SIGTERM', 'SIGHUP'].forEach((signal) => process.on(signal, close));
  if (process.env['npm_lifecycle_event']) {
    // npm tells only the shell between, which ends without a word.
    const { ppid } = process;
    setInterval(() => process.ppid !== ppid && close(), LOOK_FOR_PARENT);
  }
}
