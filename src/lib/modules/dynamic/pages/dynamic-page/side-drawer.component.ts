import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  Output,
  ViewChild,
  inject,
} from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { of } from 'rxjs';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';

/** A drawer that slides in from the left, over the page. */
@Component({
  selector: 'app-side-drawer',
  template: `
    <dialog #dialog (cancel)="leaveOnCancel($event)" (close)="onClose()">
      <div class="app-content"><ng-content /></div>
    </dialog>
  `,
  styleUrl: './side-drawer.component.css',
  host: { '(click)': 'closeOutside($event)' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SideDrawerComponent implements OnDestroy {
  /** The user left the drawer, or the page that it stood beside. */
  @Output() readonly leave = new EventEmitter<void>();

  @ViewChild('dialog', { static: true }) private readonly dialog!: ElementRef<HTMLDialogElement>;
  private readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private readonly unsavedPage = inject(UnsavedPageService);
  private isOpen = false;

  ngOnDestroy(): void {
    if (this.isOpen) {
      this.leave.emit();
    }
  }

  open(): void {
    if (!this.isOpen) {
      this.isOpen = true;
      this.dialog.nativeElement.showModal();
    }
  }

  /** The content stays until another takes its place, but nobody sees it any more. */
  close(): void {
    this.isOpen = false;
    this.dialog.nativeElement.close();
    this.unsavedPage.forms?.forget([this.element]);
  }

  /** A file picker in the drawer tells of its own cancelling, too. */
  protected leaveOnCancel(event: Event): void {
    if (event.target === this.dialog.nativeElement && event.cancelable) {
      event.preventDefault();
      this.askToLeave();
    }
  }

  /** After some presses of Escape, a browser closes the dialog whoever keeps it open. */
  protected onClose(): void {
    if (this.isOpen) {
      this.dialog.nativeElement.showModal();
      this.askToLeave();
    }
  }

  /** The content fills the drawer, so only a tap beside it reaches the dialog itself. */
  protected closeOutside(event: Event): void {
    if (event.target === this.dialog.nativeElement) {
      this.askToLeave();
    }
  }

  private askToLeave(): void {
    this.unsavedPage.leave(() => of(this.leave.emit()), [this.element]).subscribe();
  }
}
