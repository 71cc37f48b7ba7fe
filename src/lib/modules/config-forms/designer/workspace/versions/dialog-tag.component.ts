import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { EDITED_TAG } from '#lib/config-management/model/state/edited-tag';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import {
  RequiredFieldComponent,
  isMissing,
} from '#lib/config-forms/designer/fields/required-field.component';
import type { Proposal } from '#lib/config-forms/designer/fields/required-field.component';
import { ManageGitService } from '#lib/config-management/online/manage-git.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { ProjectTag } from '#lib/documents/server-messages';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

type TypedTag = Omit<ProjectTag, 'id' | 'projectCode'>;

/** The tags that deliver what was saved last, and so name no commit. */
const EDITED_TAGS = [EDITED_TAG, '_LIVE'];
const GLOBAL_KEY = /^%%.*%%$/;

/** Asks what a tag delivers, and closes with it. */
@Component({
  selector: 'app-dialog-tag-cmp',
  imports: [FormsModule, RemoveButtonComponent, RequiredFieldComponent],
  templateUrl: './dialog-tag.component.html',
  styleUrl: './dialogs.css',
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogTagComponent {
  protected readonly overlay =
    inject<OverlayRef<ProjectTag | undefined, TypedTag | ''>>(OverlayRef);
  protected readonly online = StaticOnlineConfig;
  protected readonly tag = copyTag(this.overlay.data);
  protected commits: Proposal[] = [];

  constructor() {
    inject(ManageGitService)
      .getCommits(StaticConfig.configCode ?? '')
      .subscribe({
        next: (commits) => {
          this.commits = commits.map(({ commitId, message, notes }) => ({
            value: commitId,
            meaning: notes || message,
          }));
        },
        // The service has told the designer, who can type the commit all the same.
        error: () => undefined,
      });
  }

  protected get needsCommit(): boolean {
    return !EDITED_TAGS.includes(this.tag.technicalName);
  }

  /** The one in which people may have work that has not left, when the tag gets another. */
  protected get formerDatabase(): string | undefined {
    const name = this.overlay.data?.databaseInstanceName;
    return name === this.tag.databaseInstanceName ? undefined : name;
  }

  protected get isComplete(): boolean {
    const { displayName, technicalName, databaseInstanceName, codeVersionId } = this.tag;
    const { configCommitId, globalValues } = this.tag;
    return (
      ![displayName, technicalName, databaseInstanceName, codeVersionId].some(isMissing) &&
      this.online.versionCodes.some(({ id }) => id === codeVersionId) &&
      !(this.needsCommit && isMissing(configCommitId)) &&
      globalValues.every(({ key, value }) => GLOBAL_KEY.test(key) && !isMissing(value))
    );
  }

  protected changeTechnicalName(name: string): void {
    this.tag.technicalName = name;
    if (!this.needsCommit) {
      this.tag.configCommitId = null;
    }
  }

  protected isWrongKey(key: string): boolean {
    return !!key && !GLOBAL_KEY.test(key);
  }

  protected addGlobalValue(): void {
    this.tag.globalValues.push({ key: '', value: '' });
  }

  protected deleteGlobalValue(index: number): void {
    this.tag.globalValues.splice(index, 1);
  }

  protected submitTag(): void {
    this.overlay.close(this.tag);
  }
}

/** The list keeps the tag as it is until the server has the new one. */
function copyTag(tag?: ProjectTag): TypedTag {
  return {
    displayName: tag?.displayName ?? '',
    technicalName: tag?.technicalName ?? '',
    databaseInstanceName: tag?.databaseInstanceName ?? '',
    codeVersionId: tag?.codeVersionId ?? '',
    configCommitId: tag?.configCommitId ?? null,
    globalValues: (tag?.globalValues ?? []).map(({ key, value }) => ({ key, value })),
  };
}
