import { Injectable, inject } from '@angular/core';
import { filter, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OpenPiecesService } from './open-pieces.service';

/** Stands between what was typed and a load that would lose it. */
@Injectable({ providedIn: 'root' })
export class UnsavedChangesService {
  private readonly openPieces = inject(OpenPiecesService);
  private readonly notices = inject(NoticesService);

  /** Emits once nothing is left to lose, and ends without when the designer would rather stay. */
  drop(): Observable<boolean> {
    const ids = this.openPieces.changed.map(({ id }) => id);
    const question = {
      title: 'Modifications non enregistrées',
      message: `Ce que vous avez changé sans l'enregistrer serait perdu : ${ids.join(', ')}.`,
      confirmButtonText: 'Abandonner ces modifications',
    };
    return (ids.length > 0 ? this.notices.ask(question) : of(true)).pipe(
      filter(Boolean),
      tap(() => this.openPieces.forgetAll()),
    );
  }
}
