import { defer, finalize, tap } from 'rxjs';
import type { Observable } from 'rxjs';

let awaitedAnswers = 0;

/** Whether somebody waits for what the device itself holds. */
export function isAnswerAwaited(): boolean {
  return awaitedAnswers > 0;
}

/** Marks a stream that soon gives something that the device holds. It may go on afterwards. */
export function awaitAnswer<Answer>(answer: Observable<Answer>): Observable<Answer> {
  return defer(() => {
    let awaited = 1;
    awaitedAnswers++;
    const endWaiting = () => {
      awaitedAnswers -= awaited;
      awaited = 0;
    };
    return answer.pipe(tap(endWaiting), finalize(endWaiting));
  });
}
