import { countFiles } from '#lib/synchronisation/plan/count-files';
import type { ElementToCreateLocaly } from '#lib/synchronisation/plan/sync-plan';

const MOST_DOCUMENTS = 2500;
const FEWEST_DOCUMENTS = 100;
/** While a portion is stored, all else waits that is to be stored, such as a form. In milliseconds. */
const LONGEST_WAIT = 100;
/** Files wait on the disk for their documents: few are lost when the application is closed. */
export const MOST_FILES = 50;

/**
 * Cuts a list of documents into portions that are stored one after the other. Each is as large as this
 * device stores in a moment, judged by how long the one before has taken.
 */
export function* takePortions<Element extends ElementToCreateLocaly>(
  elements: readonly Element[],
): Generator<Element[]> {
  let mostDocuments = FEWEST_DOCUMENTS;
  let portion: Element[] = [];
  let files = 0;
  for (const element of elements) {
    portion.push(element);
    files += countFiles(element);
    if (portion.length >= mostDocuments || files >= MOST_FILES) {
      const start = performance.now();
      yield portion;
      const fitting = (portion.length * LONGEST_WAIT) / (performance.now() - start);
      mostDocuments = Math.min(MOST_DOCUMENTS, Math.max(FEWEST_DOCUMENTS, fitting));
      portion = [];
      files = 0;
    }
  }
  if (portion.length > 0) {
    yield portion;
  }
}
