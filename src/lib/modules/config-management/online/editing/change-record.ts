import type {
  Asset,
  ProjectConfiguration,
  StoredPage,
  StoredPiece,
  TestsDocument,
} from '#lib/documents/config-document';
import type { DeleteBehavior } from './edit-pieces';
import type { ImpactedElements } from './impacted-elements';

type GlobalConfig = ProjectConfiguration['globalConfig'];

interface SavedElement {
  elementRaw: StoredPiece;
  /** Whether pieces that follow this one lose the children that it does not have. */
  orphanRemove: boolean;
  /** The page on screen. */
  updatePageRoute?: string;
}

interface PlacedElement {
  /** The piece that gets the element. */
  parentElementRaw: StoredPiece;
  elementRaw: StoredPiece;
  updatePageRoute?: string;
}

interface SavedPage {
  updatePageRoute: string;
  pageRaw: StoredPage;
}

/** What each kind of edit says of itself. */
export interface ChangeFields {
  globalConfig: { newGlobalConfig: GlobalConfig };
  tests: { newTests: TestsDocument };
  translations: { newTranslationLocale: string; newTranslation: Record<string, string> };
  migration: {
    migrationImpact: ImpactedElements;
    newGlobalConfig: GlobalConfig;
    /** Everything as it is after the migration. */
    migratedConfig: ProjectConfiguration;
    /** What was run, one after the other. */
    migrationKeys?: string[];
    /** Everything as it was before the first of them. */
    olderConfig?: ProjectConfiguration;
  };
  updateElement: SavedElement;
  updateElementAndStyle: SavedElement;
  addElement: PlacedElement;
  pasteElement: PlacedElement;
  moveElement: PlacedElement & { moveElementId: string };
  deleteElement: {
    elementRaw: StoredPiece;
    deleteBehavior: DeleteBehavior;
    updatePageRoute?: string;
  };
  updatePage: SavedPage;
  updatePageAndStyle: SavedPage;
  addPage: { pageRaw: StoredPage; addPageRoute?: string };
  deletePage: { deletePageRoute: string };
  addAsset: { newAsset: Asset };
  deleteAsset: { deletedAsset: Asset };
  assetChangeName: { changeNameAsset: Asset };
  deleteCssClass: { deletedClassName: string };
  renameCssClass: { oldClassName: string; newClassName: string };
}

export type ChangeType = keyof ChangeFields;

/** One edit of the designer. */
export type ChangeRecord = {
  [Type in ChangeType]: { type: Type } & ChangeFields[Type];
}[ChangeType];

/** Which fields an edit can't do without, in the order in which they are asked for. */
const MANDATORY: { [Type in ChangeType]: (keyof ChangeFields[Type])[] } = {
  globalConfig: ['newGlobalConfig'],
  tests: ['newTests'],
  translations: ['newTranslationLocale', 'newTranslation'],
  migration: ['migrationImpact', 'newGlobalConfig'],
  updateElement: ['elementRaw', 'orphanRemove'],
  updateElementAndStyle: ['elementRaw', 'orphanRemove'],
  addElement: ['parentElementRaw', 'elementRaw'],
  pasteElement: ['parentElementRaw', 'elementRaw'],
  moveElement: ['moveElementId', 'parentElementRaw', 'elementRaw'],
  deleteElement: ['elementRaw', 'deleteBehavior'],
  updatePage: ['updatePageRoute', 'pageRaw'],
  updatePageAndStyle: ['updatePageRoute', 'pageRaw'],
  addPage: ['pageRaw'],
  deletePage: ['deletePageRoute'],
  addAsset: ['newAsset'],
  deleteAsset: ['deletedAsset'],
  assetChangeName: ['changeNameAsset'],
  deleteCssClass: ['deletedClassName'],
  renameCssClass: ['oldClassName', 'newClassName'],
};

/** Fails for a record that lacks something, or is of no known type. */
export function requireComplete(change: ChangeRecord): void {
  if (!Object.hasOwn(MANDATORY, change.type)) {
    throw new Error('no other value accepted');
  }
  const values = change as unknown as Record<string, unknown>;
  const missing = MANDATORY[change.type].find(
    (field) => !values[field] && !(field === 'orphanRemove' && values[field] === false),
  );
  if (missing) {
    throw new Error(`${missing} is mandatory`);
  }
}
