import { toKey } from '#lib/config-management/online/editing/change-referee';
import type { Answers, EditQuestion } from '#lib/config-management/online/editing/change-referee';
import { collectIds, collectPieces } from './tree/pieces';

/** Whose values count where the designer and somebody else changed the same, as he chose. */
export class ValueChoices {
  readonly answers = new Map<string, 'mine' | 'theirs'>();
  /** What others had when he chose, by the keys of places. */
  private readonly theirs = new Map<string, unknown>();
  private commitId?: string;

  /** The questions that a version leaves open. */
  findOpen(questions: readonly EditQuestion[], commitId: string): EditQuestion[] {
    return questions.filter(({ place, theirs }) => {
      const key = toKey(place);
      const seen = this.theirs.get(key);
      // They may have changed a value again since he chose.
      const isAsSeen =
        commitId === this.commitId ? !holdsMore(theirs, seen) : toText(theirs) === toText(seen);
      return !this.answers.has(key) || !isAsSeen;
    });
  }

  take(answers: Answers, questions: readonly EditQuestion[], commitId: string): void {
    answers.forEach((choice, key) => this.answers.set(key, choice));
    questions.forEach(({ place, theirs }) => this.theirs.set(toKey(place), theirs));
    this.commitId = commitId;
  }
}

/** Another answer may have left an element in the piece that he would delete. */
function holdsMore(piece: unknown, seen: unknown): boolean {
  const seenIds = collectIds(collectPieces(seen));
  return collectPieces(piece).some(({ object }) => !seenIds.has(object.id));
}

/** What others deleted has a text, too. */
function toText(value: unknown): string {
  return JSON.stringify([value]);
}
