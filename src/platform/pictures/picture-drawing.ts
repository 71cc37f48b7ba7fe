/*
 * Scales and turns a bitmap on an offscreen canvas and encodes the result. The target size is
 * settled first, then the canvas is made to fit that size once turned, and the picture is drawn
 * around its middle. The bitmap stays open; closing it is left to the caller.
 */
import type { PictureChange, PictureSize } from '../platform';

interface Area {
  width: number;
  height: number;
}

/** The picture as a file, changed. */
export async function draw(
  picture: ImageBitmap,
  { size = picture, degrees = 0, type = 'image/jpeg', quality = 100 }: PictureChange,
): Promise<Blob> {
  const { width, height } = getTargetSize(picture, size);
  const area = getTurnedArea({ width, height }, degrees);
  const canvas = new OffscreenCanvas(area.width, area.height);
  const context = canvas.getContext('2d');
  if (!context) {
    throw new Error('The picture cannot be drawn');
  }
  context.imageSmoothingQuality = 'high';
  // With the origin in the middle, the turn goes around it, and drawing from minus half the size
  // centres the picture.
  context.translate(area.width / 2, area.height / 2);
  context.rotate(toAngle(degrees));
  context.drawImage(picture, -width / 2, -height / 2, width, height);
  return canvas.convertToBlob({ type, quality: quality / 100 });
}

/** The size a picture gets, in whole pixels. */
export function getTargetSize(
  source: Area,
  { width, height, maxDim, isOnlyReduced }: PictureSize,
): Area {
  if (width && height) {
    return { width: Math.round(width), height: Math.round(height) };
  }
  if (!maxDim) {
    throw new Error('size must contain width and height or maxDim property');
  }
  // 4000 by 3000 with a maxDim of 360 gives 0.09, so 360 by 270.
  const wantedFactor = maxDim / Math.max(source.width, source.height);
  const factor = isOnlyReduced ? Math.min(1, wantedFactor) : wantedFactor;
  return {
    width: Math.max(1, Math.round(source.width * factor)),
    height: Math.max(1, Math.round(source.height * factor)),
  };
}

/** The room that a turned picture takes. */
function getTurnedArea({ width, height }: Area, degrees: number): Area {
  const angle = toAngle(degrees);
  // Absolute, as either can be negative: 400 by 300 turned by 90 degrees needs 300 by 400.
  const [cosine, sine] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  return {
    width: Math.round(width * cosine + height * sine),
    height: Math.round(width * sine + height * cosine),
  };
}

function toAngle(degrees: number): number {
  return (degrees * Math.PI) / 180;
}
