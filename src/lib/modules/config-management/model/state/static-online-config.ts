import type { BehaviorSubject, Subject } from 'rxjs';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { StoredPiece } from '#lib/documents/config-document';
import type {
  CodeVersion,
  ProjectTag,
  Redirection,
  SavedConfigVersion,
} from '#lib/documents/server-messages';

/** The piece being edited, live and as stored; both are absent while none is. */
export interface FocusedElement {
  def?: ConfigPiece;
  raw?: StoredPiece;
}

/** What the designer is working on, one for the whole process. */
export class StaticOnlineConfig {
  /** The route of the page being edited, and that page decoded without global variables. */
  static selectedPage: string | null = null;
  static selectedPageConfig?: PageBaseDefinition | null;
  static selectedTab = 0;
  /** The element form creates it. */
  static focusedElement: BehaviorSubject<FocusedElement>;

  static autoConfigVersions: SavedConfigVersion[] = [];
  /** Newest first. */
  static userConfigVersions?: SavedConfigVersion[];
  /** Highest first. */
  static versionCodes: CodeVersion[] = [];
  static projectTags?: ProjectTag[];
  static redirections?: Redirection[];

  static currentGitBranch?: string;
  /** A commit loaded for viewing; no edit is saved while there is one. */
  static currentGitCommit: string | null = null;
  /** Makes the save panel read its commits again, which creates it. */
  static forceReloadCommits: Subject<void>;

  /** Each saved edit goes to the project's live slot at once. */
  static live = false;
  /** Addresses the live slot: eight lower-case letters and digits, from the deployment's settings. */
  static liveCode = '';
  static partSendSinceLastComplet = Infinity;
  static readonly sendingPartLimit = 50;

  static updateFocusedElement(raw: StoredPiece): void {
    this.focusedElement.next({ def: StaticDecoder.configDecodeRec(raw, false), raw });
  }
}
