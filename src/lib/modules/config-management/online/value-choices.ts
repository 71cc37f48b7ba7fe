import { toKey } from '#lib/config-management/online/editing/change-referee';
import type { Answers, EditQuestion } from '#lib/config-management/online/editing/change-referee';

/** Whose values count where the designer and somebody else changed the same, as he chose. */
export class ValueChoices {
  readonly answers = new Map<string, 'mine' | 'theirs'>();
  /** What others had when he chose, by the keys of places. */
  private readonly theirs = new Map<string, string>();
  private commitId?: string;

  /** The questions that a version leaves open. They may have changed a value again since he chose. */
  findOpen(questions: readonly EditQuestion[], commitId: string): EditQuestion[] {
    return questions.filter(({ place, theirs }) => {
      const key = toKey(place);
      const isAsSeen = commitId === this.commitId || this.theirs.get(key) === toText(theirs);
      return !this.answers.has(key) || !isAsSeen;
    });
  }

  take(answers: Answers, questions: readonly EditQuestion[], commitId: string): void {
    answers.forEach((choice, key) => this.answers.set(key, choice));
    questions.forEach(({ place, theirs }) => this.theirs.set(toKey(place), toText(theirs)));
    this.commitId = commitId;
  }
}

/** What others deleted has a text, too. */
function toText(value: unknown): string {
  return JSON.stringify([value]);
}
