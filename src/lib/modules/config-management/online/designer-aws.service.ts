import { HttpClient, HttpHeaders } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { map, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { readInstallation } from '#lib/shared/environment/installation';
import { AwsService } from '#lib/authentication/aws.service';
import { TokenStorage } from '#lib/authentication/token-storage';

/** Signs the designer in: to a pool of his own, so that a project he tries out never takes his place. */
@Injectable({ providedIn: 'root' })
export class DesignerAwsService extends AwsService {
  protected override readonly tokens = new TokenStorage('designer');
  private readonly http = inject(HttpClient);

  constructor() {
    super();
    const { designerPool } = readInstallation();
    if (designerPool) {
      this.setResourceIdentifies(designerPool);
    }
  }

  /** He stays the same whatever project he opens. */
  protected override get projectCode(): null {
    return null;
  }

  signOut(): void {
    this.tokens.clear();
  }

  /** Emits what the pool's own service knows of the user. */
  getInfoApiUserPools(idToken: string): Observable<Record<string, unknown> | undefined> {
    const { url, headers } = this.infoRequest(idToken);
    return this.http.get<{ Items: Record<string, unknown>[] }>(url, { headers }).pipe(
      tap({ error: logServerError }),
      map(({ Items }) => Items[0]),
    );
  }

  postInfoApiUserPools(idToken: string): Observable<unknown> {
    const { url, headers } = this.infoRequest(idToken);
    return this.http.post(url, '{}', { headers }).pipe(tap({ error: logServerError }));
  }

  getAccessHeaders(idToken: string): HttpHeaders {
    return new HttpHeaders({ 'Content-Type': 'application/json', Authorization: idToken });
  }

  private infoRequest(idToken: string): { url: string; headers: HttpHeaders } {
    return { url: `${this.identifiers.apiURL}/cup`, headers: this.getAccessHeaders(idToken) };
  }
}

function logServerError(failure: unknown): void {
  console.error('sever error:', JSON.stringify(failure));
}
