import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, finalize } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import type { ConfigInfo } from '#lib/documents/config-document';

/** Looks up the project that a user names. Each element that opens projects has one of its own. */
@Injectable()
export class ProjectLookup {
  /** A second press meanwhile would open the project twice. */
  isAsking = false;

  private readonly accessor = inject(ConfigAccessorService);
  private readonly destroyRef = inject(DestroyRef);

  /** Emits what the server says of the project, or nothing while it is being asked already. */
  find(projectCode: string, tag = this.accessor.getDefaultTag()): Observable<ConfigInfo> {
    if (this.isAsking) {
      return EMPTY;
    }
    this.isAsking = true;
    const request = { mode: 'prod', projectCode: projectCode.trim(), tag } as const;
    return this.accessor.getConfigInfo(request, false).pipe(
      finalize(() => (this.isAsking = false)),
      takeUntilDestroyed(this.destroyRef),
    );
  }
}
