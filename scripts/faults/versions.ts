import type { Content } from './contents.ts';

/** A change that follows another one closely is dated later than it happened, on each side. */
const DATING_SECONDS = 62;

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

  /** Fails when something is gone that somebody stored, and nobody who saw it changed or removed. */
  check(contents: Map<string, Content>): void {
    const names = [...contents.keys()];
    for (const [label, changes] of this.changes) {
      const found = names.filter((name) => name.startsWith(`${label} (`));
      const count = changes.filter(({ before }) => !before).length;
      if (found.length !== count) {
        throw new Error(`${label} is there ${found.length} times in place of ${count}`);
      }
      for (const name of found) {
        const content = contents.get(name) as Content;
        // Of documents that read alike only one has pictures.
        const loss = count === 1 && this.findLoss(label, content, changes);
        if (loss) {
          throw new Error(`${loss} of ${label} got lost: ${JSON.stringify(content)}`);
        }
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
    const fields = ['name', 'note', 'customer'] as const;
    return (
      fields.find((field) => !isLeft(field, content, changes)) ??
      findLostPicture(content.pictures ?? [], changes)
    );
  }
}

function getLatest(changes: Change[]): number {
  return Math.max(...changes.map(({ time }) => time));
}

/** Whether the field says what somebody wrote there, and nobody who read it has changed since. */
function isLeft(field: 'name' | 'note' | 'customer', content: Content, changes: Change[]): boolean {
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
function findLostPicture(pictures: string[], changes: Change[]): string | undefined {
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
