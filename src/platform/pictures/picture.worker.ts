/*
 * Answers each request with a redrawn file, decoding the picture first if it came as a Blob.
 */
import { answerRequests } from '../answering-worker';
import { decodePicture } from './decode-picture';
import { draw } from './picture-drawing';
import type { PictureRequest } from './drawn-pictures';
import { isCanvasScrambled } from './scrambled-canvas';

answerRequests(async ({ picture, change }: PictureRequest) => {
  if (isCanvasScrambled()) {
    if (picture instanceof Blob) {
      return picture;
    }
    throw new Error('canvas_scrambled');
  }
  const bitmap = picture instanceof Blob ? await decodePicture(picture, change.size) : picture;
  try {
    return await draw(bitmap, change);
  } finally {
    // Frees the pixels even when drawing fails, also those of a bitmap that came with the request.
    bitmap.close();
  }
});
