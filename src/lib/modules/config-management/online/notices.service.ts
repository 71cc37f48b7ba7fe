import { inject, Injectable } from '@angular/core';
import type { Type } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Answers, EditQuestion } from '#lib/config-management/online/editing/change-referee';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { NsDependencies } from '#variant/shared/ns-dependencies';

/** What the confirmation dialog shows; it has a button to cancel unless told otherwise. */
export interface Question {
  title: string;
  message: string;
  confirmButtonText?: string;
  displayCancel?: boolean;
  width?: string;
  /** Whoever agrees loses something. */
  isDeletion?: boolean;
}

/** Tells the designer how an edit went, and asks him where only he can decide. */
@Injectable({ providedIn: 'root' })
export class NoticesService {
  private readonly snackBar = inject(MatSnackBar);
  private readonly overlays = inject(OverlayService);
  /** Shows what both the designer and somebody else changed. The designer's screen brings it along. */
  changesDialog?: Type<unknown>;

  /** A press takes the notice away: it may lie on what it speaks of. */
  show(text: string, duration = 5000): void {
    const notice = this.snackBar.open(text, undefined, { duration });
    const element = notice.containerInstance._elementRef.nativeElement;
    element.addEventListener('click', () => notice.dismiss());
  }

  /** Takes away what no longer holds. */
  clear(): void {
    this.snackBar.dismiss();
  }

  /** Emits whose values count, by the keys of their places; nothing when the designer would rather not decide. */
  chooseValues(questions: EditQuestion[]): Observable<Answers | undefined> {
    return this.overlays.open<EditQuestion[], Answers>(this.changesDialog as Type<unknown>, {
      data: questions,
      label: 'Modifications de quelqu’un d’autre',
      width: '750px',
    }).closed;
  }

  /** Emits once the dialog is closed, whether the designer agreed. */
  ask(question: Question): Observable<boolean> {
    const dialog = NsDependencies.dialogConfirmComponent;
    if (!dialog) {
      throw new Error('the confirmation dialog is not there');
    }
    const options = { data: question, label: question.title, width: question.width ?? '500px' };
    return this.overlays.open(dialog, options).closed.pipe(map((answer) => answer === true));
  }
}
