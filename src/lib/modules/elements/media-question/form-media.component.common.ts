/*
 * Keeps the list of media entries in a form control and the addresses on screen in step. Capture
 * events meant for this question become entries, and they go through changeValue, as removals do:
 * it sets the control, lets the value-change expression replace the list and drops captures that
 * are no longer in it. The next check notices the new value and looks up its addresses. Presses,
 * removals and the context of actions find an entry by its index in the control's list, so the
 * order on screen has to match it.
 */
import { Directive, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import type { FormControl, FormGroup } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import { Subscription } from 'rxjs';
import { tellLostCaptures } from '#lib/actions/capture/tell-lost-captures';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionService } from '#lib/actions/framework/action.service';
import { tellFailure } from '#lib/actions/framework/tell-failure';
import { Context } from '#lib/config-forms/definitions/context';
import type { PictureData, VideoData } from '#lib/config-forms/definitions/context';
import type { CaptureTarget } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { getFormValue } from '#lib/elements/framework/form-value';
import { OBJECT_FITS } from '#lib/elements/picture/picture.component.common';
import type { PressAction } from '#lib/elements/press-action/press-action.definition';
import { PressActionService } from '#lib/elements/press-action/press-action.service';
import { getControlId } from '#lib/elements/framework/question/control-id';
import { getLabelId } from '#lib/elements/framework/question/labelled-question.component';
import { QuestionAbstract } from '#lib/elements/framework/question/question-abstract';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { DialogConfirmComponent } from '#lib/shared/dialogs/confirm-dialog/dialog-confirm.component';
import type { DialogConfirmData } from '#lib/shared/dialogs/confirm-dialog/dialog-confirm.component';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { isInputMedia } from '#lib/storage/files/media-value';
import type {
  InputMedia,
  MediaAddress,
  MediaAddresses,
  MediaEntry,
} from '#lib/storage/files/media-value';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import type { MediaQuestion } from './media-question.definition';

/**
 * An intersection, so that the path and the blob of each part can be read by name, whichever of
 * the two events brought them.
 */
type TakenMedia = PictureData & VideoData & CaptureTarget;

/** Shows the pictures or videos of a question, and adds what its button has taken. */
@Directive()
export abstract class FormMediaCommonComponent
  extends QuestionAbstract<MediaQuestion, FormControl>
  implements OnInit
{
  /** What the screen shows of each entry, in their order. */
  medias: MediaAddresses[] = [];
  /** Has the actions of the button fill this question. */
  extraContext: Partial<Context> = {};

  protected readonly getLabelId = getLabelId;
  protected readonly translator = inject(TextTranslatorService);
  protected readonly overlayService = inject(OverlayService);
  protected readonly translateService = inject(TranslateService);
  protected readonly fileManager = inject(FileManagerService);
  /** What a removal asks. */
  protected abstract readonly removalQuestion: string;
  /** Whether pictures can be marked. */
  protected abstract readonly canEdit: boolean;

  private readonly actionService = inject(ActionService);
  private readonly pressActionService = inject(PressActionService);
  private readonly events: Subscription;
  /**
   * The control's value at the last lookup, compared by identity. A list that is changed in place
   * would go unnoticed, so changes have to set a new one.
   */
  private shownValue: unknown;
  /** Whether the last entry was taken and has not been seen yet. */
  private isTakenNew = false;
  private display = Subscription.EMPTY;

  constructor() {
    super();
    this.events = inject(TransferService).dynamicEvents.subscribe((event) => {
      const isCapture = event.type === 'PictureTaken' || event.type === 'VideoTaken';
      if (isCapture && this.isMeant(event.data)) {
        this.mangageVideoOrPictureTaken(event.data);
      }
    });
  }

  /**
   * The controlId given here is what isMeant compares with that of a capture event.
   */
  ngOnInit(): void {
    this.extraContext = {
      formFieldKeyToUpdate: String(this.question.key),
      controlId: getControlId(this.questionForm),
    };
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.events.unsubscribe();
    this.display.unsubscribe();
    // Covers the entries that are still in the control. Those that left it earlier were handed to
    // dropCaptures by changeValue.
    this.fileManager.releaseCaptures(this.getCurrentFormValue());
  }

  /** Called at each check: the value may come from anywhere. */
  override hasToBeChecked(): boolean {
    if (this.questionForm.value !== this.shownValue) {
      this.leaveOutLostCaptures();
      // Read again after lost captures were left out, so that the shortened list counts as shown.
      // Taken before, it would differ at the next check and start a second lookup.
      this.shownValue = this.questionForm.value;
      this.showMedias();
    }
    return true;
  }

  mangageVideoOrPictureTaken(data: TakenMedia): void {
    const entry = this.convertMediaTackenDataToSingleInputMedia(data);
    this.isTakenNew = true;
    // With [a] in the control and b just taken, a multiple question gets [a, b] and a single one
    // [b]. In the second case changeValue finds a missing and drops its capture.
    this.changeValue(this.question.multiple ? [...this.getCurrentFormValue(), entry] : [entry]);
  }

  /** A part that has both a path and a content is the file at the path. */
  convertMediaTackenDataToSingleInputMedia(data: TakenMedia): InputMedia {
    const entry: InputMedia = { object: 'InputMedia' };
    // Parts are independent: data with a thumbPath and a pictureBlob gives a thumb from the file
    // and a picture from the content, and no video key at all.
    for (const type of ['thumb', 'picture', 'video'] as const) {
      const path = data[`${type}Path`];
      const fileWeb = data[`${type}Blob`];
      if (path) {
        entry[type] = { type, fileMobile: FileManagerService.getMobileFileFromPath(path) };
      } else if (fileWeb) {
        entry[type] = { type, fileWeb };
      }
    }
    return entry;
  }

  onTap(index: number): void {
    if (this.question.tapAction) {
      this.executeAction(this.question.tapAction, index);
    }
  }

  onLongPress(index: number): void {
    if (this.question.longPressAction) {
      this.executeAction(this.question.longPressAction, index);
    }
  }

  executeAction(pressAction: PressAction, index: number): void {
    if (pressAction.type === 'action') {
      this.manageActionAction(pressAction, index);
    } else if (pressAction.type === 'dialog') {
      this.manageDialogAction(pressAction, index);
    }
  }

  manageActionAction({ actions }: { actions: Action[] }, index: number): void {
    this.actionService
      .executeActions(actions, this.getContextShowMedia(index))
      .pipe(tellFailure())
      .subscribe();
  }

  /**
   * Every choice runs with the same index, and its entry is read from the control when the choice
   * arrives, not when the dialog opens.
   */
  manageDialogAction(pressAction: PressAction, index: number): void {
    this.pressActionService
      .openDialog(pressAction)
      .subscribe((choices) =>
        choices.forEach(({ actionList }) => this.manageActionAction(actionList, index)),
      );
  }

  getBaseContext(extraFields: Partial<Context>): Context {
    // Refreshed for each run from the root of the form, so that actions see what is filled in now,
    // in the other questions too.
    this.formData.inProgressFormValue = getFormValue(this.questionForm.root as FormGroup);
    return new Context({
      currentRoute: this.pageData.currentRoute,
      previousPageEntryData: this.pageData.entryData,
      OriginElement: 'form-media',
      formFieldKeyToUse: String(this.question.key),
      formData: this.formData,
      ...extraFields,
    });
  }

  getContextShowMedia(index: number): Context {
    return this.getBaseContext({ mediaData: this.getCurrentFormValue()[index] });
  }

  /** A copy. Anything but a list counts as an empty one. */
  getCurrentFormValue(): MediaEntry[] {
    const { value } = this.questionForm;
    return Array.isArray(value) ? [...value] : [];
  }

  /** Shows the entry whole. */
  abstract show(index: number): void;

  /** Lets the user mark a picture. */
  abstract openDrawing(index: number): void;

  openDeleteDialog(index: number): void {
    const title = this.translateService.instant('Supprimer') as string;
    this.overlayService
      .open<DialogConfirmData, true | ''>(DialogConfirmComponent, {
        data: { title, message: this.translateService.instant(this.removalQuestion) },
        label: title,
        width: '500px',
      })
      .closed.subscribe((isConfirmed) => {
        // Only true removes the entry. An empty string, or a dialog closed without an answer,
        // leaves the list as it is.
        if (isConfirmed) {
          this.remove(index);
        }
      });
  }

  /** Those before may have pushed it beyond the edge of the screen, or behind a bar that sticks there. */
  protected showTaken({ target }: Event): void {
    // Cleared at the first call after a capture, so that media shown again later do not scroll the
    // page.
    if (this.isTakenNew) {
      this.isTakenNew = false;
      (target as Element).closest('li')?.scrollIntoView({ block: 'center', inline: 'nearest' });
    }
  }

  protected abstract getThumbnail(media: MediaAddresses): MediaAddress;

  /** Whether none of its files is here: others took it, and only its name came. */
  protected isAbsent({ thumb, picture, video }: MediaAddresses): boolean {
    return !thumb && !picture && !video;
  }

  protected get objectFit(): string | null {
    return OBJECT_FITS[this.question.stretch ?? ''] ?? null;
  }

  /** The value-change expression has the last word. */
  protected changeValue(list: MediaEntry[]): void {
    // Copied before the control is set, as the comparison at the end needs the old entries.
    const entriesBefore = this.getCurrentFormValue();
    this.questionForm.markAsDirty();
    this.questionForm.setValue(list);
    this.applyValueChange(list).subscribe((value) => {
      if (value !== list) {
        this.questionForm.setValue(value);
      }
      // Read from the control, since the expression may have replaced the list. If [a, b] becomes
      // [b] and the expression makes it [], both a and b are dropped. Entries are compared by
      // identity, so a copy does not stand for its original.
      const entries = this.getCurrentFormValue();
      this.fileManager.dropCaptures(entriesBefore.filter((entry) => !entries.includes(entry)));
    });
  }

  /**
   * A controlId decides alone, which keeps apart questions that share a key. The key counts only
   * when the event has no controlId.
   */
  private isMeant({ questionKey, controlId }: CaptureTarget): boolean {
    return controlId
      ? controlId === this.extraContext.controlId
      : questionKey === String(this.question.key);
  }

  /** A page that was restored, or a row of a list, holds its data as they came from a text. */
  private leaveOutLostCaptures(): void {
    const entries = this.getCurrentFormValue();
    // Entries that are not InputMedia stay without being asked about.
    const kept = entries.filter((entry) => !isInputMedia(entry) || !this.fileManager.isLost(entry));
    if (kept.length < entries.length) {
      // Set directly and not through changeValue, so the control is not marked as dirty here and
      // the value-change expression does not run.
      this.questionForm.setValue(kept);
      tellLostCaptures();
    }
  }

  private remove(index: number): void {
    this.changeValue(this.getCurrentFormValue().filter((_, position) => position !== index));
  }

  /** What was shown before stays until the new addresses are found. */
  private showMedias(): void {
    // Without this, a slow lookup for an older value could still arrive and overwrite the
    // addresses of the newer one.
    this.display.unsubscribe();
    const medias = this.fileManager.getPathsFromMediaField(this.getCurrentFormValue());
    this.display = awaitAnswer(medias).subscribe({
      next: (found) => (this.medias = found),
      // A failed lookup empties the screen only; the entries stay in the control.
      error: (error: unknown) => {
        console.log('error during writing value', error);
        this.medias = [];
      },
    });
  }
}
