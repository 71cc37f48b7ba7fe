import { answerRequests } from '../answering-worker';
import { draw } from './picture-drawing';
import type { PictureRequest } from './drawn-pictures';

answerRequests(async ({ picture, change }: PictureRequest) => {
  const bitmap = picture instanceof Blob ? await createImageBitmap(picture) : picture;
  try {
    return await draw(bitmap, change);
  } finally {
    bitmap.close();
  }
});
