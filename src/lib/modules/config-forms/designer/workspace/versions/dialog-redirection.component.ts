/*
 * Fills a form from the redirection passed to the overlay, or an empty one, and closes the overlay
 * with the typed values. The project's tags are requested at once; the target is looked up among
 * them by id, so the form can't be complete before they arrive. Once they are there, the stored
 * name of the target is brought up to date.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import {
  RequiredFieldComponent,
  isMissing,
} from '#lib/config-forms/designer/fields/required-field.component';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ProjectTag, Redirection } from '#lib/documents/server-messages';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

/**
 * Versions may be null here, which stands for a number that has not been typed yet.
 */
type TypedRedirection = Omit<
  Redirection,
  'id' | 'redirectToProjectCode' | 'startVersion' | 'endVersion'
> & { startVersion: number | null; endVersion: number | null };

/** Asks who gets a tag of this project in place of what he asked for, and closes with it. */
@Component({
  selector: 'app-dialog-redirection-cmp',
  imports: [FormsModule, RequiredFieldComponent],
  templateUrl: './dialog-redirection.component.html',
  styleUrl: './dialogs.css',
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogRedirectionComponent {
  protected readonly overlay =
    inject<OverlayRef<Redirection | undefined, TypedRedirection | ''>>(OverlayRef);
  /**
   * Works on a copy, so typing leaves the caller's redirection untouched. It reads overlay, which
   * therefore has to be declared first.
   */
  protected readonly redirection = copyRedirection(this.overlay.data);
  /** Absent until the server has answered. */
  protected tags?: ProjectTag[];
  protected areTagsLost = false;

  constructor() {
    inject(OnlineConfigService)
      .getProjectTags(StaticConfig.configCode ?? '')
      .subscribe({
        next: (tags) => {
          this.tags = tags;
          // If no tag has the stored id, the stored id and name are kept, and isTargetGone becomes
          // true.
          if (this.target) {
            // It may have another name by now.
            this.chooseTarget(this.target.id);
          }
        },
        // The tags stay undefined then, so the redirection can't be completed.
        error: () => (this.areTagsLost = true),
      });
  }

  protected get isComplete(): boolean {
    return !!this.target && !Object.values(this.redirection).some(isMissing);
  }

  /** The tag may have been deleted since the redirection was made. */
  protected get isTargetGone(): boolean {
    return !!this.tags && !!this.redirection.redirectToTagId && !this.target;
  }

  protected chooseTarget(id: string): void {
    // The id has to be set before the name, because the target getter searches by it.
    this.redirection.redirectToTagId = id;
    this.redirection.redirectToTagName = this.target?.technicalName ?? '';
  }

  protected submitRedirection(): void {
    this.overlay.close(this.redirection);
  }

  private get target(): ProjectTag | undefined {
    return this.tags?.find(({ id }) => id === this.redirection.redirectToTagId);
  }
}

/**
 * Uses ?? so that only null and undefined are replaced: a startVersion of 0 stays 0, while an
 * absent one becomes null.
 */
function copyRedirection(redirection?: Redirection): TypedRedirection {
  return {
    simulatedProjectName: redirection?.simulatedProjectName ?? '',
    startVersion: redirection?.startVersion ?? null,
    endVersion: redirection?.endVersion ?? null,
    simulatedProjectCode: redirection?.simulatedProjectCode ?? '',
    simulatedProjectTagName: redirection?.simulatedProjectTagName ?? '',
    redirectToTagId: redirection?.redirectToTagId ?? '',
    redirectToTagName: redirection?.redirectToTagName ?? '',
  };
}
