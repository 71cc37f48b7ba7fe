import { inject, Injectable } from '@angular/core';
import type { HttpErrorResponse } from '@angular/common/http';
import { catchError, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigurationServer } from '#lib/config-management/loading/configuration-server';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import { NoticesService } from './notices.service';
import type { Question } from './notices.service';

const UNTIL_CLEARED = 0;

/** Has the designer load what the server holds, after something went wrong. */
@Injectable({ providedIn: 'root' })
export class SavedVersionReloadService {
  private readonly server = inject(ConfigurationServer);
  private readonly reload = inject(ConfigReloadService);
  private readonly notices = inject(NoticesService);
  /** Asks about what was typed and not saved, which the reload would drop. The designer's screen says how. */
  mayReload: () => Observable<unknown> = () => of(true);

  /** For acts that had to wait: something else may be open by now, or something new be typed. */
  reloadIn(place: EditedBranch): void {
    if (isStillEdited(place)) {
      this.mayReload().subscribe(() => this.reload.launchReload('WebSaveConfig'));
    }
  }

  /** Says what went wrong. The reload follows however the dialog is closed. */
  explainAndReload(title: string, message: string): void {
    const question: Question = {
      title,
      message,
      displayCancel: false,
      confirmButtonText: 'Recharger la dernière version sauvegardée',
    };
    this.notices.ask(question).subscribe({ complete: () => this.reloadWhenReachable() });
  }

  /** A reload without the server would take the loaded configuration away, and bring nothing. */
  private reloadWhenReachable(): void {
    const place = getEditedBranch();
    // A silent server keeps one waiting for a minute.
    this.notices.show(
      'Le serveur est interrogé : vous pouvez continuer à travailler',
      UNTIL_CLEARED,
    );
    const answers = this.server.getInfoOfBranch(...place).pipe(
      map(() => true),
      catchError(({ status }: HttpErrorResponse) => of(status > 0)),
    );
    answers.subscribe((isReachable) => {
      this.notices.clear();
      if (isReachable) {
        this.reloadIn(place);
      } else {
        this.notices.show(
          'Le serveur ne répond pas : la configuration chargée et ses modifications restent en place',
        );
      }
    });
  }
}
