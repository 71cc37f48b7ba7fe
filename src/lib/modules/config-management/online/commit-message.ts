/*
 * Turns the record of an edit into one line of text for its commit. The type of the record picks
 * the wording and decides which other fields can be read, such as a route or the raw piece. The
 * commits about a single element mostly share the ending that describeElement builds.
 */
import type { ChangeRecord } from '#lib/config-management/online/editing/change-record';

/** What the commit of an edit says that it did. */
export function messageOf(change: ChangeRecord): string {
  switch (change.type) {
    case 'migration':
      return 'Execute migration';
    case 'tests':
      return 'Update tests';
    case 'globalConfig':
      return 'Update globale config';
    case 'addAsset':
      return 'add asset';
    case 'deleteAsset':
      return 'delete asset';
    case 'translations':
      return 'Update translations';
    case 'addPage':
      return `Add page ${change.addPageRoute}`;
    case 'deletePage':
      return `Delete page ${change.deletePageRoute}`;
    case 'updatePage':
      return `Update page ${change.updatePageRoute}`;
    case 'moveElement':
      return `Move element ${change.moveElementId} (${change.elementRaw.class}) on page ${change.updatePageRoute}`;
    case 'deleteElement':
      return `Delete ${describeElement(change)}`;
    case 'pasteElement':
      return `Paste ${describeElement(change)}`;
    case 'updateElement':
      return `Update ${describeElement(change)}`;
    default:
      // Catches the types without a case of their own, so that a new one still gets a message.
      return `Save ${change.type}`;
  }
}

/**
 * Takes the records that carry a raw piece; id a, class Label and page home give "element a
 * (Label) on page home".
 */
function describeElement({
  elementRaw,
  updatePageRoute,
}: Extract<ChangeRecord, { elementRaw: object }>): string {
  return `element ${elementRaw.object.id} (${elementRaw.class}) on page ${updatePageRoute}`;
}
