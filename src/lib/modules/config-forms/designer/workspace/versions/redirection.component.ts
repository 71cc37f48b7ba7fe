/*
 * Shows the redirections that the server holds for the loaded project and lets the designer add,
 * change and remove them. The loading, the dialog round trip and the notices come from ServerList,
 * which calls back into the requests given here. A fetched list is also put into
 * StaticOnlineConfig.redirections, where other code can read it.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { Redirection } from '#lib/documents/server-messages';
import { DialogRedirectionComponent } from './dialog-redirection.component';
import { EntryButtonsComponent } from './entry-buttons.component';
import { ServerList } from './server-list';

const WIDTH = '500px';

/** Lists what other projects and tags devices may ask for to get a tag of this project. */
@Component({
  selector: 'app-redirection-cmp',
  imports: [EntryButtonsComponent],
  templateUrl: './redirection.component.html',
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RedirectionComponent extends ServerList<Redirection> {
  protected readonly noun = 'redirection';
  protected readonly dialog = DialogRedirectionComponent;

  protected addRedirection(): void {
    // These fields are laid over what the dialog closes with, so they win over anything typed. A
    // retry after a refusal gets the same object, hence the same id.
    const own = { id: this.createId(), redirectToProjectCode: StaticConfig.configCode ?? '' };
    this.edit(undefined, WIDTH, own, (redirection) => this.online.addRedirection(redirection));
  }

  protected editRedirection(redirection: Redirection): void {
    const { id, redirectToProjectCode } = redirection;
    this.edit(redirection, WIDTH, { id, redirectToProjectCode }, (changed) =>
      this.online.editRedirection(changed),
    );
  }

  protected removeRedirection(redirection: Redirection): void {
    this.delete('Supprimer', 'Êtes-vous sûr de supprimer cette redirection ?', () =>
      this.online.deleteRedirection(redirection),
    );
  }

  protected override request(projectCode: string): Observable<Redirection[]> {
    return this.online.getRedirections(projectCode);
  }

  protected override keep(redirections: Redirection[]): void {
    // Reached only while the project that was asked for is still the loaded one: fetch compares
    // the codes first.
    StaticOnlineConfig.redirections = redirections;
  }
}
