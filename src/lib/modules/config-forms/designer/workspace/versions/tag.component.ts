/*
 * Shows the tags of the loaded project and lets the designer add, change and remove them through
 * the shared ServerList flow. It also loads the code versions, because a tag holds just the id of
 * one and the table needs its name. Both lists are put into StaticOnlineConfig.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { ProjectTag } from '#lib/documents/server-messages';
import { DialogTagComponent } from './dialog-tag.component';
import { EntryButtonsComponent } from './entry-buttons.component';
import { ServerList } from './server-list';

/** Lists the tags of the project: the names by which players load it, and what each of them delivers. */
@Component({
  selector: 'app-tag-cmp',
  imports: [EntryButtonsComponent],
  templateUrl: './tag.component.html',
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TagComponent extends ServerList<ProjectTag> {
  protected readonly noun = 'tag';
  protected readonly dialog = DialogTagComponent;

  protected addTag(): void {
    const own = { id: this.createId(), projectCode: StaticConfig.configCode ?? '' };
    this.edit(undefined, '700px', own, (tag) => this.online.addTag(tag));
  }

  protected editTag(tag: ProjectTag): void {
    const { id, projectCode } = tag;
    // The id and the project code come from the listed tag again, whatever the dialog returns.
    this.edit(tag, '800px', { id, projectCode }, (changed) => this.online.editTag(changed));
  }

  protected removeTag(tag: ProjectTag): void {
    this.delete(`Supprimer ${tag.displayName}`, 'Êtes-vous sûr de supprimer ce tag ?', () =>
      this.online.deleteTag(tag),
    );
  }

  protected getVersionName(id: string): string {
    // An id that is not in versionCodes gives the fallback text, for instance after that request
    // failed on the first load.
    return StaticOnlineConfig.versionCodes.find((code) => code.id === id)?.version ?? 'unknow';
  }

  protected override onLoad(): void {
    // The base class empties the table and asks for the tags. The code versions are asked for
    // separately, so a failure of one request leaves the other alone. A plain refresh() does not
    // come through here and reads the tags only.
    super.onLoad();
    this.online.getVersionCodes().subscribe({
      next: (versions) => (StaticOnlineConfig.versionCodes = versions),
      // The table shows that their names are not known.
      error: (failure) => console.error('the code versions could not be listed', failure),
    });
  }

  protected override request(projectCode: string): Observable<ProjectTag[]> {
    return this.online.getProjectTags(projectCode);
  }

  protected override keep(tags: ProjectTag[]): void {
    StaticOnlineConfig.projectTags = tags;
  }
}
