import { readFile, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const BLACK = 16;
const WHITE = 235;
/** Of a colour that is none. */
const GREY = 128;
const MARGIN = 10;

/** What stands before the camera: the brightness of each of its points. */
export interface Scene {
  width: number;
  height: number;
  luma: Uint8Array;
}

/** A board of black and white squares, which only a sharp picture shows. */
export function createBoard(width: number, height: number, square: number): Scene {
  const luma = new Uint8Array(width * height).fill(WHITE);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if ((Math.floor(x / square) + Math.floor(y / square)) % 2 === 1) {
        luma[y * width + x] = BLACK;
      }
    }
  }
  return { width, height, luma };
}

/** A printed code on white paper. */
export async function createCode(format: 'QRCode' | 'EAN13', text: string): Promise<Scene> {
  const engine = fileURLToPath(import.meta.resolve('zxing-wasm/writer/zxing_writer.wasm'));
  prepareZXingModule({ overrides: { wasmBinary: (await readFile(engine)).buffer as ArrayBuffer } });
  const { symbol } = await writeBarcode(text, { format });
  const [width, height] = [1280, 720];
  const scale = Math.floor(
    Math.min(width / (symbol.width + 2 * MARGIN), height / (symbol.height + 2 * MARGIN)),
  );
  const left = Math.floor((width - symbol.width * scale) / 2);
  const top = Math.floor((height - symbol.height * scale) / 2);
  const luma = new Uint8Array(width * height).fill(WHITE);
  for (let y = 0; y < symbol.height * scale; y++) {
    for (let x = 0; x < symbol.width * scale; x++) {
      const module = Math.floor(y / scale) * symbol.width + Math.floor(x / scale);
      if (symbol.data[module] === 0) {
        luma[(top + y) * width + left + x] = BLACK;
      }
    }
  }
  return { width, height, luma };
}

/** Has the fake camera of a browser show the scene; answers the arguments that the browser needs. */
export async function showToCamera(
  file: string,
  { width, height, luma }: Scene,
): Promise<string[]> {
  const colours = new Uint8Array(2 * Math.ceil(width / 2) * Math.ceil(height / 2)).fill(GREY);
  const head = `YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\nFRAME\n`;
  await writeFile(file, Buffer.concat([Buffer.from(head), luma, colours]));
  return [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    `--use-file-for-fake-video-capture=${file}`,
  ];
}
