import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  EventEmitter,
  type OnDestroy,
  Output,
  ViewChild,
} from '@angular/core';

/** A drawer that slides in from the left, over the page. */
@Component({
  selector: 'app-side-drawer',
  template: `
    <dialog #dialog (cancel)="leaveOnCancel($event)">
      <div class="content"><ng-content /></div>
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

  ngOnDestroy(): void {
    if (this.dialog.nativeElement.open) {
      this.leave.emit();
    }
  }

  open(): void {
    if (!this.dialog.nativeElement.open) {
      this.dialog.nativeElement.showModal();
    }
  }

  close(): void {
    this.dialog.nativeElement.close();
  }

  /** A file picker in the drawer tells of its own cancelling, too. */
  protected leaveOnCancel(event: Event): void {
    if (event.target === this.dialog.nativeElement) {
      this.leave.emit();
    }
  }

  /** The content fills the drawer, so only a tap beside it reaches the dialog itself. */
  protected closeOutside(event: Event): void {
    if (event.target === this.dialog.nativeElement) {
      this.leave.emit();
    }
  }
}
