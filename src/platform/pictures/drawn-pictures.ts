import { AnsweringWorker } from '../answering-worker';
import type { Picture, PictureChange, Pictures } from '../platform';

export interface PictureRequest {
  picture: Picture;
  change: PictureChange;
}

/** Draws pictures in a worker, one after the other. */
export class DrawnPictures implements Pictures {
  private readonly worker = new AnsweringWorker<PictureRequest, Blob>(
    () => new Worker(new URL('./picture.worker', import.meta.url), { type: 'module' }),
    'Pictures cannot be drawn: a part of the application could not be loaded',
  );

  redraw(picture: Picture, change: PictureChange): Promise<Blob> {
    return this.worker.ask({ picture, change }, picture instanceof Blob ? [] : [picture]);
  }
}
