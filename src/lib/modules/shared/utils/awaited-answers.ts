import { defer, finalize } from 'rxjs';
import type { Observable } from 'rxjs';

let awaitedAnswers = 0;

/** Whether somebody waits for what the device itself holds. */
export function isAnswerAwaited(): boolean {
  return awaitedAnswers > 0;
}

/** Marks a stream that soon ends with something that the device holds. */
export function awaitAnswer<Answer>(answer: Observable<Answer>): Observable<Answer> {
  return defer(() => {
    awaitedAnswers++;
    return answer.pipe(finalize(() => awaitedAnswers--));
  });
}
