import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import type { Browser } from '#lib/config-management/online/testing/browser-page';

/** Where a tab finds its project. */
export interface DesignerSettings {
  browser: Browser;
  server: string;
  authorization: string;
  project: string;
  branch: string;
  /** Where phones follow each edit at once, if any do. */
  liveCode?: string;
  /** Until a push is checked, in milliseconds. */
  checkDelay: number;
  /** Ends when nothing is on its way any more that could come after that check. */
  beforeCheck: () => Promise<unknown>;
  /** Tells which values count where somebody else changed the same. */
  choose: (questions: AskedQuestion[]) => ('mine' | 'theirs')[] | undefined;
  /** Hears all that the designer is told. */
  listen: (text: string) => void;
}

export interface AskedQuestion {
  place: readonly string[];
  mine: unknown;
  theirs: unknown;
}

export interface WaitingEdit {
  id: string;
  /** What was done, which stays the same when the edit has to wait again. */
  content: string;
  /** Why it can't be pushed. */
  failure?: string;
}

/** What a test asks of a designer's tab without screens. Edits answer whether they were saved. */
export interface DesignerProgram {
  /** The content of each edit that was saved in this tab. */
  readonly saved: readonly string[];
  readonly configuration: ProjectConfiguration;
  /** Whether a load, or what came of another act, is still under way. */
  readonly isBusy: boolean;

  start(settings: DesignerSettings, isNew: boolean): Promise<void>;
  /** Ends the page in the midst of its work. */
  close(): Promise<void>;
  openBranch(branch: string): Promise<void>;
  waiting(): Promise<WaitingEdit[]>;
  /** Whether it is certain what became of all pushes. */
  isChecked(): Promise<boolean>;
  /** Pushes edits of the last list. */
  push(ids: string[], merge: boolean): Promise<void>;
  drop(id: string): Promise<void>;

  setValue(id: string, name: string, value: unknown): boolean;
  /** Adds an action in the form of a button. */
  addAction(id: string, text: string): boolean;
  /** Answers the id of the new element. */
  addElement(parentId: string, afterId?: string): string | undefined;
  moveElement(id: string, parentId: string, afterId?: string): boolean;
  deleteElement(id: string): boolean;
  markOrigin(id: string, label: string): boolean;
  /** Lets an element follow an origin, or none. */
  follow(id: string, originId?: string): boolean;
  addPage(route: string): boolean;
  renamePage(route: string, newRoute: string): boolean;
  deletePage(route: string): boolean;
  setText(locale: string, key: string, text: string): boolean;
  setStyle(name: string, property: string, value: string): boolean;
  renameStyle(name: string, newName: string): boolean;
  deleteStyle(name: string): boolean;
  changeSettings(
    change: (settings: ProjectConfiguration['globalConfig']['object']) => void,
  ): boolean;
  addAsset(name: string): boolean;
  migrate(key: string): Promise<boolean>;
  find(id: string): StoredPiece | undefined;
}
