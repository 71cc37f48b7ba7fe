import { catchError, defer, from, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { failAfterSilence } from '#lib/actions/framework/http/receive';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { FIRST_REQUEST_SETTING } from './early-answers';
import type { EarlyAnswer, FirstRequest } from './early-answers';

/** The first request of a start takes the early answer, if that is one to the same question. */
export function useEarlyInfo(url: string, ask: Observable<ConfigInfo>): Observable<ConfigInfo> {
  const early = globalThis.earlyAnswers;
  if (!early || early.info === null) {
    return ask;
  }
  const { info } = early;
  early.info = null;
  return take(info, url, ask).pipe(
    tap(({ configCommitId }) => noteFirstRequest(url, configCommitId)),
  );
}

/** So does the request for the version that it was told. */
export function useEarlyVersion(url: string, ask: Observable<ConfigVersion>): typeof ask {
  return defer(() => {
    const version = globalThis.earlyAnswers?.version;
    delete globalThis.earlyAnswers?.version;
    return take(version, url, ask);
  });
}

function take<Content>(
  early: EarlyAnswer<Content> | undefined,
  url: string,
  ask: Observable<Content>,
): Observable<Content> {
  return early?.url === url
    ? from(early.answer).pipe(
        failAfterSilence(TIMERS.longestSilence),
        catchError(() => ask),
      )
    : ask;
}

function noteFirstRequest(url: string, commitId?: string): void {
  try {
    const request: FirstRequest = { url, commitId };
    localStorage.setItem(FIRST_REQUEST_SETTING, JSON.stringify(request));
  } catch {
    // No room: the next start asks a little later.
  }
}
