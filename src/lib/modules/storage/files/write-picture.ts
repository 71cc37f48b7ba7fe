import { platform } from '#platform';
import type { Picture } from '#platform';

const THUMBNAIL = { size: { maxDim: 360 }, quality: 90 };

export interface PictureFiles {
  picturePath: string;
  thumbPath: string;
}

/** Where a picture and its thumbnail lie. Expressions derive one name from the other. */
export function getPictureFiles(path: string): PictureFiles {
  return { picturePath: `${path}.png`, thumbPath: `${path}_thumb.png` };
}

/**
 * Writes a picture and its thumbnail, both or none. The next start removes them, unless a form that
 * holds them is saved.
 */
export async function writePicture(
  picture: Picture,
  { picturePath, thumbPath }: PictureFiles,
  maxDim: number,
): Promise<void> {
  const { files, pictures } = platform;
  const scaled = await pictures.redraw(picture, { size: { maxDim }, quality: 100 });
  const thumbnail = await pictures.redraw(scaled, THUMBNAIL);
  await files.writeTemporary({ [picturePath]: scaled, [thumbPath]: thumbnail });
}
