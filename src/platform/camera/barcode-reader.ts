import { AnsweringWorker } from '../answering-worker';
import type { Picture, ScannedCode } from '../platform';

export interface CodeRequest {
  /** Nothing when the scanner shall only get ready. */
  picture: Picture | null;
  /** Where the machine code of the scanner lies. */
  engineUrl: string;
}

const worker = new AnsweringWorker<CodeRequest, ScannedCode | null>(
  () => new Worker(new URL('./barcode.worker', import.meta.url), { type: 'module' }),
  'The scanner could not be loaded',
);

/** Finds a code in a picture. */
export function readCode(picture: Picture): Promise<ScannedCode | null> {
  return ask(picture, picture instanceof Blob ? [] : [picture]);
}

export async function prepareReader(): Promise<void> {
  await ask(null);
}

function ask(picture: Picture | null, transfer?: Transferable[]): Promise<ScannedCode | null> {
  const engineUrl = new URL('zxing_reader.wasm', document.baseURI).href;
  return worker.ask({ picture, engineUrl }, transfer);
}
