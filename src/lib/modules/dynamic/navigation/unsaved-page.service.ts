import { Injectable } from '@angular/core';
import { EMPTY, concatMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Config } from '#lib/shared/config';
import { ClosingQuestion } from '#lib/shared/utils/closing-question';

/** Emits whether the user gives up what he typed, then ends. */
export type AskToLeave = () => Observable<boolean>;

/** Knows what would be lost with the page on screen, and has the user asked before it is left. */
@Injectable({ providedIn: 'root' })
export class UnsavedPageService {
  private readonly questions = new Set<AskToLeave>();
  private readonly closingQuestion = new ClosingQuestion();

  /** Has the question asked until it is withdrawn, or the page may be left. */
  add(question: AskToLeave): void {
    this.questions.add(question);
    this.closingQuestion.isNeeded = Config.IS_WEB;
  }

  withdraw(question: AskToLeave): void {
    this.questions.delete(question);
    this.closingQuestion.isNeeded = Config.IS_WEB && this.questions.size > 0;
  }

  /** Lets the page be left without a question: its project takes care of what was typed. */
  letGo(): void {
    this.questions.clear();
    this.closingQuestion.isNeeded = false;
  }

  /** Leaves the page: at once, unless something would be lost. Ends without a value when the user stays. */
  leave<Value>(leavePage: () => Observable<Value>): Observable<Value> {
    const [question] = this.questions;
    if (!question) {
      return leavePage();
    }
    return question().pipe(
      concatMap((mayLeave) => {
        if (!mayLeave) {
          return EMPTY;
        }
        this.letGo();
        return leavePage();
      }),
    );
  }
}
