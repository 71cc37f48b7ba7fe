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
import type { GlobalValue } from '#lib/documents/config-document';
import type { ProjectTag } from '#lib/documents/server-messages';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

type TypedTag = Omit<ProjectTag, 'id' | 'projectCode'>;

/** The tags that deliver what was saved last, and so name no commit. */
const EDITED_TAGS = [EDITED_TAG, '_LIVE'];
const GLOBAL_KEY = /^%%.*%%$/;
/** What the list of commits shows of an id. */
const SHORT_ID_LENGTH = 10;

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

  /** What still has to be filled in, as the dialog calls it. */
  protected get missing(): string[] {
    const { displayName, technicalName, databaseInstanceName, codeVersionId } = this.tag;
    const isKnownVersion = this.online.versionCodes.some(({ id }) => id === codeVersionId);
    return [
      ...(isMissing(displayName) ? ['display Name'] : []),
      ...(isMissing(technicalName) ? ['technical Name'] : []),
      ...(isMissing(databaseInstanceName) ? ['Nom technique db locale'] : []),
      ...(isKnownVersion ? [] : ['Version de code']),
      ...(this.needsCommit && isMissing(this.tag.configCommitId) ? ['Config commit id'] : []),
      ...this.tag.globalValues.flatMap(({ key, value }) => [
        ...(GLOBAL_KEY.test(key) ? [] : ["la clé d'une variable"]),
        ...(isMissing(value) ? [`la valeur de ${key || 'cette variable'}`] : []),
      ]),
    ];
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
    const { configCommitId } = this.tag;
    const chosen = this.commits.find(
      ({ value }) => configCommitId?.length === SHORT_ID_LENGTH && value.startsWith(configCommitId),
    );
    this.overlay.close({ ...this.tag, configCommitId: chosen?.value ?? configCommitId });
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
    globalValues: getValues(tag) ?? findSharedValues(),
  };
}

function getValues(tag?: ProjectTag): GlobalValue[] | undefined {
  return tag && (tag.globalValues ?? []).map(({ key, value }) => ({ key, value }));
}

/** What all tags of the project say alike, such as where the back end is. A new one says it, too. */
function findSharedValues(): GlobalValue[] {
  const [first, ...others] = (StaticOnlineConfig.projectTags ?? []).map(getValues);
  return (first ?? []).filter(({ key, value }) =>
    others.every((values) => values?.some((other) => other.key === key && other.value === value)),
  );
}
