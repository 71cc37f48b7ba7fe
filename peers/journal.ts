import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';

/** What a test saw a client ask for. */
export interface JournalEntry {
  method: string;
  url: string;
  headers: Record<string, unknown>;
  body: unknown;
}

/** Makes matching requests go wrong. */
export interface Switch {
  /** The start of the path that it applies to. */
  path: string;
  method?: string;
  /** How many requests it applies to; all when absent. */
  times?: number;
  /** Milliseconds before the answer. */
  delay?: number;
  /** Answers with this status without doing the work. */
  status?: number;
  /** Answers with this text in place of JSON. */
  text?: string;
  /** Answers without every second one of the documents. */
  leavesOut?: boolean;
  /** Drops the connection without doing the work. */
  lostRequest?: boolean;
  /** Does the work, then answers with this status as if it had failed. */
  lateStatus?: number;
  /** Does the work, then drops the connection: all of the answer is lost, or its second half. */
  lostReply?: 'whole' | 'half';
}

/** What goes wrong with a request of a test, if anything. */
export type ChooseFault = (method: string, url: string) => Omit<Switch, 'path'> | undefined;

/** Remembers the requests of a test and plays its switches. */
export class Journal {
  private entries: JournalEntry[] = [];
  private switches: Switch[] = [];
  private readonly active = new WeakMap<FastifyRequest, Omit<Switch, 'path'>>();
  private readonly chooseFault: ChooseFault;

  constructor(chooseFault: ChooseFault = () => undefined) {
    this.chooseFault = chooseFault;
  }

  register(server: FastifyInstance): void {
    server.addHook('preHandler', async (request, reply) => this.beforeWork(request, reply));
    server.addHook('onSend', async (request, reply, payload) =>
      this.beforeReply(request, reply, payload),
    );
    server.get('/journal', () => this.entries);
    server.delete('/journal', () => this.reset());
    server.put<{ Body: Switch[] }>('/journal/switches', (request) => {
      this.switches = request.body;
      return {};
    });
  }

  private reset(): object {
    this.entries = [];
    this.switches = [];
    return {};
  }

  private async beforeWork(request: FastifyRequest, reply: FastifyReply): Promise<unknown> {
    if (request.url.startsWith('/journal')) {
      return undefined;
    }
    const { method, url, headers, body } = request;
    // Whoever signs in sends new passwords, which are nobody else's business.
    this.entries.push({ method, url, headers, body: url === '/identity' ? undefined : body });
    const found = this.findSwitch(method, url) ?? this.chooseFault(method, url);
    if (!found) {
      return undefined;
    }
    this.active.set(request, found);
    await wait(found.delay ?? 0);
    if (found.lostRequest) {
      return drop(reply);
    }
    if (found.text !== undefined) {
      return reply
        .status(found.status ?? 200)
        .type('text/html')
        .send(found.text);
    }
    if (found.status !== undefined) {
      return reply.status(found.status).send({ message: `The journal asks for ${found.status}` });
    }
    return undefined;
  }

  private async beforeReply(
    request: FastifyRequest,
    reply: FastifyReply,
    payload: unknown,
  ): Promise<unknown> {
    const { lostReply: lost, lateStatus, leavesOut } = this.active.get(request) ?? {};
    if (leavesOut) {
      return leaveOut(String(payload));
    }
    if (lateStatus) {
      reply.status(lateStatus);
    }
    if (lost === 'half' && (typeof payload === 'string' || Buffer.isBuffer(payload))) {
      const bytes = Buffer.from(payload as string);
      reply.header('content-length', bytes.length);
      return Readable.from(sendHalf(bytes));
    }
    if (lost) {
      drop(reply);
    }
    return payload;
  }

  private findSwitch(method: string, url: string): Switch | undefined {
    const found = this.switches.find((candidate) => applies(candidate, method, url));
    if (found?.times) {
      found.times--;
    }
    return found;
  }
}

function drop(reply: FastifyReply): FastifyReply {
  reply.raw.destroy();
  return reply.hijack();
}

function leaveOut(text: string): string {
  const { documents, ...others } = JSON.parse(text) as { documents?: unknown[] };
  return JSON.stringify({ ...others, documents: documents?.filter((_, index) => index % 2 === 0) });
}

async function* sendHalf(bytes: Buffer): AsyncGenerator<Buffer> {
  yield bytes.subarray(0, bytes.length / 2);
  // What was sent must have left before the connection breaks.
  await wait(50);
  throw new Error('The journal loses the other half');
}

function applies(candidate: Switch, method: string, url: string): boolean {
  return (
    candidate.times !== 0 &&
    url.startsWith(candidate.path) &&
    (candidate.method ?? method) === method
  );
}
