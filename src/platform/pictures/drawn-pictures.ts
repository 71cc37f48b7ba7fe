import { AnsweringWorker } from '../answering-worker';
import type { Picture, PictureChange, Pictures } from '../platform';

export interface PictureRequest {
  picture: Picture;
  change: PictureChange;
}

type PictureWorker = AnsweringWorker<PictureRequest, Blob>;

const MOST_WORKERS = 3;

/** Draws pictures in workers, each one at a time: a large picture takes a lot of memory. */
export class DrawnPictures implements Pictures {
  private readonly idle = Array.from(
    { length: MOST_WORKERS },
    (): PictureWorker =>
      new AnsweringWorker(
        () => new Worker(new URL('./picture.worker', import.meta.url), { type: 'module' }),
        'Pictures cannot be drawn: a part of the application could not be loaded',
      ),
  );
  private readonly waiting: ((worker: PictureWorker) => void)[] = [];

  /** All of them: a page may ask for several pictures at once. */
  prepare(): void {
    this.idle.forEach((worker) => worker.prepare());
  }

  async redraw(picture: Picture, change: PictureChange): Promise<Blob> {
    const worker =
      this.idle.pop() ??
      (await new Promise<PictureWorker>((resolve) => this.waiting.push(resolve)));
    try {
      return await worker.ask({ picture, change }, picture instanceof Blob ? [] : [picture]);
    } finally {
      this.handOn(worker);
    }
  }

  /** The latest request goes first: the user has scrolled past what the others are for. */
  private handOn(worker: PictureWorker): void {
    const next = this.waiting.pop();
    if (next) {
      next(worker);
    } else {
      this.idle.push(worker);
    }
  }
}
