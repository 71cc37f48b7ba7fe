import type { PictureSize } from '../platform';

const START_OF_JPEG = [0xff, 0xd8];

/**
 * The points of a picture: all of them, or as many as the size needs that it will have. So a photograph
 * of twelve megapixels is there five times sooner, and takes little memory.
 */
export async function decodePicture(picture: Blob, size?: PictureSize): Promise<ImageBitmap> {
  const longestSide = size && (size.maxDim || Math.max(size.width ?? 0, size.height ?? 0));
  if (longestSide && canDecodeSmaller() && (await isPhotograph(picture))) {
    try {
      return await decodeSmaller(picture, longestSide);
    } catch (error) {
      console.warn('A picture is decoded whole', error);
    }
  }
  return createImageBitmap(picture);
}

/** A browser that does not tell how a frame is turned would show pictures that lie on their side. */
function canDecodeSmaller(): boolean {
  return typeof ImageDecoder !== 'undefined' && 'rotation' in VideoFrame.prototype;
}

/** The names and types of files don't tell. */
async function isPhotograph(picture: Blob): Promise<boolean> {
  const start = new Uint8Array(await picture.slice(0, START_OF_JPEG.length).arrayBuffer());
  return START_OF_JPEG.every((byte, index) => start[index] === byte);
}

async function decodeSmaller(picture: Blob, longestSide: number): Promise<ImageBitmap> {
  // The decoder knows eighths of the size only, and takes one below what is asked for.
  const side = 2 * longestSide;
  const decoder = new ImageDecoder({
    data: picture.stream(),
    type: 'image/jpeg',
    desiredWidth: side,
    desiredHeight: side,
  });
  try {
    const { image } = await decoder.decode();
    try {
      return await createImageBitmap(image);
    } finally {
      image.close();
    }
  } finally {
    decoder.close();
  }
}
