import { catchError, from, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { failAfterSilence } from '#lib/actions/http/receive';
import type { ConfigInfo } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { FIRST_REQUEST_SETTING } from './early-answers';
import type { FirstRequest } from './early-answers';

/** The first request of a start takes the early answer, if that is one to the same question. */
export function useEarlyInfo(url: string, ask: Observable<ConfigInfo>): Observable<ConfigInfo> {
  const early = globalThis.earlyAnswers;
  if (!early) {
    return ask;
  }
  globalThis.earlyAnswers = undefined;
  const answer =
    early.info?.url === url
      ? from(early.info.answer).pipe(
          failAfterSilence(TIMERS.longestSilence),
          catchError(() => ask),
        )
      : ask;
  return answer.pipe(tap(({ configCommitId }) => noteFirstRequest(url, configCommitId)));
}

function noteFirstRequest(url: string, commitId?: string): void {
  try {
    const request: FirstRequest = { url, commitId };
    localStorage.setItem(FIRST_REQUEST_SETTING, JSON.stringify(request));
  } catch {
    // No room: the next start asks a little later.
  }
}
