import type { ElementToCreateLocaly } from '#lib/synchronisation/plan/sync-plan';

/** So many documents are stored at once that it is quick, and so few that the page stays awake. */
const MOST_DOCUMENTS = 2500;
/** Files wait on the disk for their documents: few are lost when the application is closed. */
const MOST_FILES = 50;

/** Cuts a list of documents into portions that are stored one after the other. */
export function* takePortions<Element extends ElementToCreateLocaly>(
  elements: readonly Element[],
): Generator<Element[]> {
  let portion: Element[] = [];
  let files = 0;
  for (const element of elements) {
    portion.push(element);
    files += Object.values(element.filesToDownload).flat(2).length;
    if (portion.length >= MOST_DOCUMENTS || files >= MOST_FILES) {
      yield portion;
      portion = [];
      files = 0;
    }
  }
  if (portion.length > 0) {
    yield portion;
  }
}
