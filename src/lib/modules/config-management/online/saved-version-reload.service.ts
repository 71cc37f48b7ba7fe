import { inject, Injectable } from '@angular/core';
import type { HttpErrorResponse } from '@angular/common/http';
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigurationServer } from '#lib/config-management/loading/configuration-server';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { NoticesService } from './notices.service';
import type { Question } from './notices.service';

/** Has the designer load what the server holds, after something went wrong. */
@Injectable({ providedIn: 'root' })
export class SavedVersionReloadService {
  private readonly server = inject(ConfigurationServer);
  private readonly reload = inject(ConfigReloadService);
  private readonly notices = inject(NoticesService);
  /** Asks about what was typed and not saved, which the reload would drop. The designer's screen says how. */
  mayReload: () => Observable<unknown> = () => of(true);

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
    const branch = StaticOnlineConfig.currentGitBranch ?? 'master';
    this.server.getInfoOfBranch(StaticConfig.configCode ?? '', branch).subscribe({
      next: () => this.launchReload(),
      error: ({ status }: HttpErrorResponse) => {
        if (status) {
          this.launchReload();
        } else {
          this.notices.show(
            'Le serveur ne répond pas : la configuration chargée et ses modifications restent en place',
          );
        }
      },
    });
  }

  private launchReload(): void {
    this.mayReload().subscribe(() => this.reload.launchReload('WebSaveConfig'));
  }
}
