import { HttpErrorResponse, HttpResponse } from '@angular/common/http';
import type { HttpBackend, HttpEvent, HttpRequest } from '@angular/common/http';
import { Observable, defer, of, throwError } from 'rxjs';
import { applyCommit } from '#lib/config-management/loading/apply-commit';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import type { Push } from '#lib/documents/server-messages';

/** A configuration server with one branch, as simple as the interface allows. */
export class BranchServer implements HttpBackend {
  /** What each commit holds, the newest last. Their ids are "1", "2" and so on. */
  readonly versions: ProjectConfiguration[];
  readonly pushes: Push[] = [];
  /** Whether it refuses what was made on an older commit. */
  refusesOlder = true;
  /** Whether it brings the back end up to date with each push. */
  backEndFollows = false;
  /** Whether nothing can be read from it. */
  isSilent = false;
  /** What happens to the next pushes, before the server takes them or instead. */
  readonly mishaps: ((body: Push) => { status: number; error?: object } | void)[] = [];

  constructor(first: ProjectConfiguration) {
    this.versions = [structuredClone(first)];
  }

  get newest(): ProjectConfiguration {
    return this.versions[this.versions.length - 1];
  }

  /** Puts a change on the branch, as somebody else would. */
  commit(configuration: ProjectConfiguration): void {
    this.versions.push(structuredClone(configuration));
  }

  handle({ url, body }: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
    return defer(() => {
      const [, commitId] = /get-config-by-commit\/(\d+)$/.exec(url) ?? [];
      if (commitId) {
        const configRaw = structuredClone(this.versions[Number(commitId) - 1]);
        return answer({ projectCode: '1234', configCommitId: commitId, configRaw });
      }
      if (url.includes('/save-config/')) {
        return this.take(structuredClone(body) as Push);
      }
      return this.isSilent
        ? throwError(() => new HttpErrorResponse({ status: 0 }))
        : answer({ projectCode: '1234', configCommitId: String(this.versions.length) });
    });
  }

  private take(body: Push): Observable<HttpEvent<unknown>> {
    const mishap = this.mishaps.shift()?.(body);
    if (mishap) {
      return throwError(() => new HttpErrorResponse(mishap));
    }
    if (this.refusesOlder && body.baseCommitId !== String(this.versions.length)) {
      const error = { errorCode: 'BranchMovedException' };
      return throwError(() => new HttpErrorResponse({ status: 409, error }));
    }
    this.pushes.push(body);
    for (const { impactedConfig } of body.commits) {
      this.versions.push(applyCommit(this.newest, impactedConfig));
    }
    return answer({ body: { backEndFollows: this.backEndFollows } });
  }
}

function answer(body: object): Observable<HttpEvent<unknown>> {
  return of(new HttpResponse({ status: 200, body }));
}
