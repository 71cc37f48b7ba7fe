import type { Content } from './contents.ts';

/** A change that follows another one closely is dated later than it happened, on each side. */
const DATING_SECONDS = 62;

/** What each person writes for himself. */
const FIELDS = ['name', 'note', 'remark', 'hours', 'customer'] as const;

/** What somebody made of a document. */
interface Change {
  author: string;
  /** In seconds of the true time. */
  time: number;
  /** None for a new document. */
  before?: Content;
  after: Content;
  /** Whether the author lacks some pictures, or what the back end calls them. */
  lacksPictures: boolean;
}

/** What everybody changed of each document, by its label. */
export class Versions {
  private readonly changes = new Map<string, Change[]>();
  /** Where a device deleted, which is undone, nobody knows which change counts. */
  private readonly disputed = new Set<string>();

  add(label: string, change: Change): void {
    this.changes.set(label, [...(this.changes.get(label) ?? []), change]);
  }

  dispute(label: string): void {
    this.disputed.add(label);
  }

  /**
   * Fails when something is gone that somebody stored, and nobody who saw it changed or removed. Of some documents nobody
   * can find that out, or that they are there already.
   */
  check(
    contents: Map<string, Content>,
    { excused, doubled }: Record<'excused' | 'doubled', ReadonlySet<string>>,
  ): void {
    const names = [...contents.keys()];
    for (const [label, changes] of this.changes) {
      const found = names.filter((name) => name.startsWith(`${label} (`));
      const count = changes.filter(({ before }) => !before).length;
      if (found.length > count && doubled.has(label)) {
        continue;
      }
      if (found.length !== count) {
        throw new Error(`${label} is there ${found.length} times in place of ${count}`);
      }
      const documents = found.map((name) => contents.get(name) as Content);
      const loss =
        count === 1
          ? this.findLoss(label, documents[0], changes)
          : findLostTitle(documents, changes);
      if (loss && !excused.has(label)) {
        throw new Error(`${loss} of ${label} got lost: ${JSON.stringify(documents)}`);
      }
    }
  }

  private findLoss(label: string, content: Content, changes: Change[]): string | undefined {
    const deletions = changes.filter(({ after }) => after.isDeleted);
    if (deletions.length > 0) {
      // Such a document counts as a whole.
      const counting = changes.filter(({ after }) => after.isDeleted === content.isDeleted);
      const isLate = getLatest(counting) >= getLatest(changes) - DATING_SECONDS;
      return isLate || this.disputed.has(label) ? undefined : 'the latest change';
    }
    const loss = FIELDS.find((field) => !isLeft(field, content, changes));
    return loss ?? findLostPicture(content, changes) ?? findLostFilm(content, changes);
  }
}

function getLatest(changes: Change[]): number {
  return Math.max(...changes.map(({ time }) => time));
}

/** Whether the field says what somebody wrote there, and nobody who read it has changed since. */
function isLeft(field: (typeof FIELDS)[number], content: Content, changes: Change[]): boolean {
  const value = content[field];
  const isWritten = ({ before, after }: Change) =>
    after[field] === value && (!before || before[field] !== value);
  return changes.some(
    (written, index) =>
      isWritten(written) &&
      !changes.slice(index).some(({ author, before, after }) => {
        const isOverwritten = before?.[field] === value && after[field] !== value;
        // Two may have written the same. Each then reads his own.
        const isOwn = changes.some((other) => other.author === author && isWritten(other));
        return isOverwritten && (author === written.author || !isOwn);
      }),
  );
}

/** Names a picture that is not there though nobody removed it, or there though somebody did. */
function findLostPicture({ pictures = [] }: Content, changes: Change[]): string | undefined {
  const removed = new Set(
    changes.flatMap(({ before, after }) =>
      (before?.pictures ?? []).filter((picture) => !after.pictures?.includes(picture)),
    ),
  );
  const taken = new Set(changes.flatMap(({ after }) => after.pictures ?? []));
  const lost = [...taken].find((picture) => !removed.has(picture) && !pictures.includes(picture));
  // The back end leaves alone what it has where a device can't name what it has removed, or send what remains.
  const isRemovable = changes.every(({ lacksPictures }) => !lacksPictures);
  const back = pictures.find((picture) => isRemovable && removed.has(picture));
  return lost ?? (back && `the removal of ${back}`);
}

/** Nobody removes any. */
function findLostFilm({ films = [] }: Content, changes: Change[]): string | undefined {
  const taken = changes.flatMap(({ after }) => after.films ?? []);
  return taken.find((film) => !films.includes(film));
}

/** Of several documents that read alike, each person has changed only his own. */
function findLostTitle(documents: Content[], changes: Change[]): string | undefined {
  const titles = new Map(changes.map(({ author, after }) => [author, after.name]));
  const lost = [...titles].find(([, title]) => !documents.some(({ name }) => name === title));
  return lost && `the title of ${lost[0]}`;
}
