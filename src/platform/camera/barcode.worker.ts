/*
 * Looks for one QR or EAN-13 code per request, off the main thread. Each request waits for the
 * engine, then a picture is scaled down to raw pixels for the reader. A request without a picture
 * ends once the engine is ready.
 */
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { answerRequests } from '../answering-worker';
import type { Picture, ScannedCode } from '../platform';
import type { CodeRequest } from './barcode-reader';

/** Larger pictures only take longer. */
const LONGEST_SIDE = 2000;
const FORMATS: Partial<Record<string, ScannedCode['format']>> = {
  QRCode: 'QR_CODE',
  QRCodeModel2: 'QR_CODE',
  EAN13: 'EAN_13',
};

let engine: Promise<unknown> | null = null;

answerRequests(async ({ picture, engineUrl }: CodeRequest): Promise<ScannedCode | null> => {
  await startEngine(engineUrl);
  if (!picture) {
    return null;
  }
  const [code] = await readBarcodes(await getPixels(picture), {
    formats: ['QRCode', 'EAN13'],
    maxNumberOfSymbols: 1,
  });
  // With nothing found, code is undefined and the answer is null, as it is for a format outside
  // the table.
  const format = code && FORMATS[code.format];
  return format ? { text: code.text, format } : null;
});

/** An attempt without a network must not count for ever. */
function startEngine(url: string): Promise<unknown> {
  engine ??= prepareZXingModule({ overrides: { locateFile: () => url }, fireImmediately: true });
  // Clearing the field lets the next request try again, while the caller still gets the failure of
  // this attempt.
  engine.catch(() => (engine = null));
  return engine;
}

async function getPixels(picture: Picture): Promise<ImageData> {
  const bitmap = picture instanceof Blob ? await createImageBitmap(picture) : picture;
  // A picture of 4000 by 3000 gets the factor 0.5 and becomes 2000 by 1500; a smaller one keeps
  // its size.
  const factor = Math.min(1, LONGEST_SIDE / Math.max(bitmap.width, bitmap.height));
  const [width, height] = [bitmap.width, bitmap.height].map((side) => Math.ceil(side * factor));
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!context) {
    throw new Error('The picture cannot be read');
  }
  context.drawImage(bitmap, 0, 0, width, height);
  bitmap.close();
  return context.getImageData(0, 0, width, height);
}
