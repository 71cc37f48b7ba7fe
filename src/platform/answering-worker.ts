/** A question to a worker, and what comes back for it. */
export interface WorkerQuestion<Request> {
  id: number;
  request: Request;
}

export interface WorkerAnswer<Answer> {
  id: number;
  answer?: Answer;
  failure?: string;
}

interface Waiting<Answer> {
  resolve(answer: Answer): void;
  reject(error: Error): void;
}

/** A worker that answers requests, started by the first one. */
export class AnsweringWorker<Request, Answer> {
  private worker: Worker | null = null;
  private readonly waiting = new Map<number, Waiting<Answer>>();
  private questions = 0;

  /** `lostMessage` tells what is missing when the worker can't be loaded. */
  constructor(
    private readonly create: () => Worker,
    private readonly lostMessage: string,
  ) {}

  /** Fetches the script of the worker, unless it is there. */
  prepare(): void {
    this.worker ??= this.start();
  }

  ask(request: Request, transfer: Transferable[] = []): Promise<Answer> {
    return new Promise((resolve, reject) => {
      const question: WorkerQuestion<Request> = { id: ++this.questions, request };
      this.waiting.set(question.id, { resolve, reject });
      this.prepare();
      this.worker?.postMessage(question, transfer);
    });
  }

  /** Ends the worker with all that it does; the next request starts another. */
  stop(reason: string): void {
    this.worker?.terminate();
    this.worker = null;
    for (const { reject } of this.waiting.values()) {
      reject(new Error(reason));
    }
    this.waiting.clear();
  }

  private start(): Worker {
    const worker = this.create();
    worker.onmessage = ({ data }: MessageEvent<WorkerAnswer<Answer>>) => this.settle(data);
    worker.onerror = () => this.stop(this.lostMessage);
    return worker;
  }

  private settle({ id, answer, failure }: WorkerAnswer<Answer>): void {
    const waiting = this.waiting.get(id);
    this.waiting.delete(id);
    if (failure === undefined) {
      waiting?.resolve(answer as Answer);
    } else {
      waiting?.reject(new Error(failure));
    }
  }
}

/** The other side: called by the worker, which answers each request with what the function gives. */
export function answerRequests<Request, Answer>(
  answer: (request: Request) => Promise<Answer>,
): void {
  addEventListener('message', async ({ data }: MessageEvent<WorkerQuestion<Request>>) => {
    const { id, request } = data;
    try {
      postMessage({ id, answer: await answer(request) } satisfies WorkerAnswer<Answer>);
    } catch (error) {
      const failure = error instanceof Error ? error.message : String(error);
      postMessage({ id, failure } satisfies WorkerAnswer<Answer>);
    }
  });
}
