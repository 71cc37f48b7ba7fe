/*
 * Lists the waiting commits and lets the user select, describe and push them, merged or apart, or
 * delete one. The list and the warnings are read again whenever the configuration reports a full
 * load and after a deletion. The selection is kept as ids beside the commits, and save brings the
 * two together. The sheet does not hide itself: it emits left, and its parent removes it.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  Output,
  inject,
} from '@angular/core';
import type { AfterViewInit } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { PendingEditsService } from '#lib/config-management/online/pending-edits.service';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { findNewTexts, listUses } from '#lib/config-management/online/tree/find-uses';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import type { StoredPiece } from '#lib/documents/config-document';

const SHORTEST_DESCRIPTION = 10;
const MOST_SEPARATE_COMMITS = 5;

/** Lists the edits that are not pushed yet, to push or delete them. */
@Component({
  selector: 'app-bottom-sheet-cmp',
  imports: [FormsModule],
  templateUrl: './bottom-sheet.component.html',
  host: {
    class: 'sheet',
    role: 'dialog',
    tabindex: '-1',
    'aria-label': 'Commits en attente',
    '(keydown.escape)': 'left.emit()',
    '(document:pointerdown)': 'leaveFrom($event.target)',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BottomSheetComponent implements AfterViewInit {
  @Output() readonly left = new EventEmitter<void>();

  /** Null until they have been read. */
  protected commits: PendingCommit[] | null = null;
  /**
   * Ids and not commits, so that a selection outlasts a new reading, which replaces the array.
   */
  protected readonly selectedIds = new Set<string>();
  protected description = '';
  protected isDescriptionTouched = false;
  protected readonly online = inject(OnlineConfigService);
  protected readonly edits = inject(PendingEditsService);
  /** What phones would not get, or not as it is meant. */
  protected warnings: string[] = [];
  private readonly unsaved = inject(UnsavedChangesService);
  private readonly pending = inject(PendingCommits);
  private readonly notices = inject(NoticesService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    // Only states that begin with « full » start a reading. takeUntilDestroyed is called without
    // an argument, so it has to run here, in the injection context of the constructor.
    StaticConfig.configLoading
      .pipe(
        filter((state) => /^full/.test(state)),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.readCommits());
  }

  ngAfterViewInit(): void {
    // With the focus on the host, Escape reaches its keydown handler at once. The tabindex of -1
    // is what lets it take the focus.
    this.host.focus();
  }

  /** A press elsewhere closes the sheet, unless a description would be lost. */
  protected leaveFrom(target: EventTarget | null): void {
    // The button that opens the sheet is inside app-git-save-cmp. If a press on it counted as
    // outside, left would close the sheet and the click that follows would open it again.
    const isOutside = !(target as Element | null)?.closest('app-git-save-cmp, dialog');
    if (isOutside && !this.description) {
      this.left.emit();
    }
  }

  /**
   * An empty result means the description will do. Nine characters are refused and ten pass;
   * spaces count too.
   */
  protected get descriptionError(): string {
    if (!this.description) {
      return 'Description requise';
    }
    return this.description.length < SHORTEST_DESCRIPTION
      ? `Longueur minimale : ${SHORTEST_DESCRIPTION}`
      : '';
  }

  protected selectAll(): void {
    this.commits?.forEach(({ id }) => this.selectedIds.add(id));
  }

  protected toggle({ id }: PendingCommit): void {
    // delete returns false when the id was not selected, and only then is it added.
    if (!this.selectedIds.delete(id)) {
      this.selectedIds.add(id);
    }
  }

  /** The messages of some edits leave out what they are about. */
  protected describe({ message = '', change }: PendingCommit): string {
    const { elementRaw } = (change ?? {}) as { elementRaw?: StoredPiece };
    const { id = '' } = elementRaw?.object ?? {};
    // A message « Ajout » about a Form with id 'a1' becomes « Ajout a1 (Form) ». One that names
    // the id already stays as it is.
    return !elementRaw || message.includes(id) ? message : `${message} ${id} (${elementRaw.class})`;
  }

  protected saveWithMerge(): void {
    this.save(true);
  }

  protected saveWithoutMerge(): void {
    // Five selected commits go through and six are turned down with a notice. A merged save has no
    // such limit.
    if (this.selectedIds.size > MOST_SEPARATE_COMMITS) {
      const text = `Merci de sélectionner au maximum ${MOST_SEPARATE_COMMITS} commits pour un enregistrement sans fusion`;
      this.notices.show(text, 3000);
      return;
    }
    this.save(false);
  }

  protected deleteCommit(commit: PendingCommit): void {
    // Taken before the question is asked, so that the deletion still goes to the branch on which
    // it was requested if another one is opened meanwhile.
    const place = getEditedBranch();
    this.notices
      .ask({
        title: 'Supprimer',
        message: 'Êtes-vous sûr de vouloir supprimer ce commit ?',
        isDeletion: true,
      })
      .pipe(filter(Boolean))
      .subscribe(() => void this.removeCommit(place, commit));
  }

  private save(merge: boolean): void {
    // Keeps the order of the list, not the order of selection. A list that is still null counts as
    // nothing selected.
    const commits = this.commits?.filter(({ id }) => this.selectedIds.has(id)) ?? [];
    if (commits.length === 0) {
      this.notices.show('Merci de sélectionner au moins un commit', 2000);
      return;
    }
    this.isDescriptionTouched = true;
    if (this.descriptionError) {
      return;
    }
    // Not awaited: the sheet closes while the push goes on, and the button that opened it shows
    // the progress.
    void this.online.saveConfigToWeb(false, this.description, commits, merge);
    this.left.emit();
  }

  private async removeCommit(place: EditedBranch, { id }: PendingCommit): Promise<void> {
    // The order matters: the edit has to be gone before the list is read again, and the signal
    // comes last to have the button count anew.
    await this.edits.drop(place, id);
    this.selectedIds.delete(id);
    await this.readCommits();
    StaticOnlineConfig.forceReloadCommits.next();
  }

  private async readCommits(): Promise<void> {
    const place = getEditedBranch();
    const commits = await this.pending.getCommits(...place);
    // The branch may change during the reading. A late answer for the former one is then ignored,
    // and the list and warnings stay as they are.
    if (isStillEdited(place)) {
      this.commits = commits;
      this.warnings = this.findUnfinished();
    }
  }

  private findUnfinished(): string[] {
    // Each kind adds its line only if it found something, so an empty array means there is nothing
    // to warn about.
    const { names } = this.unsaved;
    const texts = findNewTexts(StaticConfig.getWholeConfig());
    return [
      ...(names.length > 0 ? [`Pas encore enregistré, donc pas envoyé : ${listUses(names)}`] : []),
      ...(texts.length > 0 ? [`Encore « Texte à définir » : ${listUses(texts)}`] : []),
    ];
  }
}
