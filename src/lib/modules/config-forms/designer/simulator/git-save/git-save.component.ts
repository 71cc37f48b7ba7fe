/*
 * Shows how many commits wait on the edited branch, and opens or closes the sheet that lists them.
 * A full load, a finished save or a call on forceReloadCommits, which the sheet makes after a
 * deletion, has them counted again. Until the first count arrives the button stays disabled.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter, merge, switchMap } from 'rxjs';
import { GitConsistencyService } from '#lib/config-management/online/git-consistency.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import { BottomSheetComponent } from './bottom-sheet.component';

/** Says how many edits are not pushed yet, and opens their list. */
@Component({
  selector: 'app-git-save-cmp',
  imports: [BottomSheetComponent],
  template: `
    <button
      #button
      class="btn"
      type="button"
      aria-haspopup="dialog"
      [attr.aria-label]="(count ?? 0) + ' commit(s) en attente'"
      [attr.aria-expanded]="isOpen"
      [disabled]="count === null"
      (click)="isOpen = !isOpen"
    >
      <i class="i i-save"></i>
      @if (online.webSaveInProgress) {
        <span class="progress"></span>
      } @else if (count) {
        <span class="count">{{ count }}</span>
      }
    </button>
    @if (isOpen) {
      <app-bottom-sheet-cmp (left)="isOpen = false; button.focus()" />
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GitSaveComponent {
  /** Null until the commits have been read. */
  protected count: number | null = null;
  /**
   * Turned by each click on the button, and set to false when the sheet emits left, which also
   * gives the focus back to the button.
   */
  protected isOpen = false;
  protected readonly online = inject(OnlineConfigService);

  constructor() {
    const pending = inject(PendingCommits);
    // Has to come before merge, which subscribes to the subject it is given: a subject put in
    // place later would not be heard.
    StaticOnlineConfig.forceReloadCommits = new Subject<void>();
    // The branch is read at each signal, not once. switchMap leaves a count that is still under
    // way, so an older answer cannot replace a newer one.
    merge(
      StaticConfig.configLoading.pipe(filter((state) => /^full/.test(state))),
      GitConsistencyService.saveConfig.pipe(filter((signal) => signal === 'done')),
      StaticOnlineConfig.forceReloadCommits,
    )
      .pipe(
        switchMap(() => pending.countCommits(...getEditedBranch())),
        takeUntilDestroyed(),
      )
      .subscribe((count) => (this.count = count));
  }
}
