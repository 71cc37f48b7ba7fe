/*
 * Gives each request to the worker a number and matches the answer to its promise by that number.
 * A question is filed in the waiting map before it is posted, and an answer takes it out again.
 * When the worker is stopped or reports an error, all that still wait are rejected.
 */
import type { SqliteAnswer, SqliteQuestion, SqliteRequest } from './sqlite-messages';
import type { SqlAnswer } from './sqlite-requests';

interface Waiting {
  resolve(answers: SqlAnswer[]): void;
  reject(error: Error): void;
}

/** The worker that holds the databases, started by the first request. */
export class SqliteEngine {
  private worker: Worker | null = null;
  private readonly waiting = new Map<number, Waiting>();
  /**
   * Counts on across workers, so an answer from an ended worker can't match a newer question.
   */
  private questions = 0;

  ask(request: SqliteRequest): Promise<SqlAnswer[]> {
    return new Promise((resolve, reject) => {
      const question: SqliteQuestion = { id: ++this.questions, request };
      this.waiting.set(question.id, { resolve, reject });
      this.worker ??= this.start();
      this.worker.postMessage(question);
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
    const worker = new Worker(new URL('./sqlite.worker', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }: MessageEvent<SqliteAnswer>) => this.settle(data);
    worker.onerror = () => this.stop('The database engine could not be loaded');
    return worker;
  }

  private settle({ id, answers, failure }: SqliteAnswer): void {
    const waiting = this.waiting.get(id);
    this.waiting.delete(id);
    // An empty list is truthy, so a request that has nothing to tell still resolves.
    if (answers) {
      waiting?.resolve(answers);
    } else {
      waiting?.reject(new Error(failure));
    }
  }
}
