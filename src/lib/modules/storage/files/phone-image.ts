/** A picture as the camera, a file or an editor gives it. */
export type PhoneImage = Blob | ImageBitmap;

/** Exactly `width` and `height`, or the longer side `maxDim` with the proportions of the picture. */
export interface ImageSize {
  width?: number;
  height?: number;
  maxDim?: number;
}

interface Drawing {
  width: number;
  height: number;
  draw(context: OffscreenCanvasRenderingContext2D): void;
}

/** The size a picture gets, in whole pixels. */
export function getTargetSize(
  source: { width: number; height: number },
  { width, height, maxDim }: ImageSize,
): { width: number; height: number } {
  if (width && height) {
    return { width: Math.round(width), height: Math.round(height) };
  }
  if (!maxDim) {
    throw new Error('size must contain width and height or maxDim property');
  }
  const factor = maxDim / Math.max(source.width, source.height);
  return {
    width: Math.max(1, Math.round(source.width * factor)),
    height: Math.max(1, Math.round(source.height * factor)),
  };
}

/** Draws the picture in another size. */
export function scale(image: ImageBitmap, size: ImageSize): Drawing {
  const { width, height } = getTargetSize(image, size);
  return { width, height, draw: (context) => context.drawImage(image, 0, 0, width, height) };
}

/** Draws the whole picture turned around its middle. */
export function rotate(image: ImageBitmap, degrees: number): Drawing {
  const angle = (degrees * Math.PI) / 180;
  const [cosine, sine] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const width = Math.round(image.width * cosine + image.height * sine);
  const height = Math.round(image.width * sine + image.height * cosine);
  return {
    width,
    height,
    draw(context) {
      context.translate(width / 2, height / 2);
      context.rotate(angle);
      context.drawImage(image, -image.width / 2, -image.height / 2);
    },
  };
}

/** The drawing as a file; `quality` counts from 0 to 100. */
export function encode(
  { width, height, draw }: Drawing,
  type: string,
  quality: number,
): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) {
    throw new Error('The picture cannot be drawn');
  }
  context.imageSmoothingQuality = 'high';
  draw(context);
  return canvas.convertToBlob({ type, quality: quality / 100 });
}
