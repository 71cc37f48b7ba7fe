import { answerRequests } from '../answering-worker';
import { decodePicture } from './decode-picture';
import { draw } from './picture-drawing';
import type { PictureRequest } from './drawn-pictures';

answerRequests(async ({ picture, change }: PictureRequest) => {
  const bitmap = picture instanceof Blob ? await decodePicture(picture, change.size) : picture;
  try {
    return await draw(bitmap, change);
  } finally {
    bitmap.close();
  }
});
