/*
 * Starts a headless Firefox and wraps it as an Engine that is steered over a WebSocket. The
 * browser tells the address of its server on the error output; connect opens a socket there and
 * gives back a function that sends a command and waits for its answer. A session must be opened
 * first, and then the context of one new tab goes along with the commands for the page.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Engine } from './visitor.ts';

interface Answer {
  id?: number;
  type: 'success' | 'error' | 'event';
  message?: string;
  result: Record<string, unknown>;
}

/** Starts Firefox with what its profile folder kept, and steers it by WebDriver BiDi. */
export async function startFirefox(path: string, profile: string): Promise<Engine> {
  const options = ['--headless', '--no-remote', '--remote-debugging-port=0', '--profile', profile];
  const child = spawn(path, options, { stdio: ['ignore', 'ignore', 'pipe'] });
  // The output comes in pieces, so it is gathered and searched as a whole. If Firefox ends before
  // it names an address, the error carries all it printed.
  const address = await new Promise<string>((resolve, reject) => {
    let output = '';
    child.stderr.on('data', (text) => {
      output += text;
      const [, found] = /BiDi listening on (ws:\S+)/.exec(output) ?? [];
      if (found) {
        resolve(found);
      }
    });
    child.once('exit', () => reject(new Error(`Firefox ended: ${output}`)));
  });
  const send = await connect(`${address}/session`);
  await send('session.new', { capabilities: {} });
  // The tab that is there from the start never gets the focus.
  const { context } = await send('browsingContext.create', { type: 'tab' });
  return {
    open: async (url) =>
      void (await send('browsingContext.navigate', { context, url, wait: 'complete' })),
    async evaluate(expression) {
      // The value travels as JSON text. An undefined result is turned into null, because
      // JSON.stringify would otherwise give no text to parse.
      const answer = await send('script.evaluate', {
        expression: `(async () => JSON.stringify((await (${expression})) ?? null))()`,
        target: { context },
        awaitPromise: true,
      });
      // A script that throws is still an answered command, so its failure is found here and not
      // among the errors that send throws.
      if (answer['type'] === 'exception') {
        throw new Error(JSON.stringify(answer['exceptionDetails']));
      }
      return JSON.parse((answer['result'] as { value: string }).value) as unknown;
    },
    async perform(type, actions) {
      await send('input.performActions', { context, actions: [{ type, id: type, actions }] });
    },
    async close() {
      // Listening starts before the command, or the exit could pass unnoticed. Once it has come,
      // the profile folder is free for another start.
      const end = once(child, 'exit');
      await send('browser.close');
      await end;
    },
  };
}

async function connect(address: string) {
  const socket = new WebSocket(address);
  await once(socket, 'open');
  const waiting = new Map<number, (answer: Answer) => void>();
  socket.addEventListener('message', ({ data }) => {
    const answer = JSON.parse(String(data)) as Answer;
    // Events carry no id and fall to 0, which no request uses as the ids start at 1, so they are
    // passed over.
    waiting.get(answer.id ?? 0)?.(answer);
  });
  let requests = 0;
  return async (method: string, params: object = {}): Promise<Answer['result']> => {
    const id = ++requests;
    socket.send(JSON.stringify({ id, method, params }));
    const answer = await new Promise<Answer>((resolve) => waiting.set(id, resolve));
    if (answer.type === 'error') {
      throw new Error(`${method}: ${answer.message}`);
    }
    return answer.result;
  };
}
