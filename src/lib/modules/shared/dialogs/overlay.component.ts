import { NgComponentOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  Injector,
  Input,
  ViewChild,
  inject,
} from '@angular/core';
import type { AfterViewInit, ElementRef, OnDestroy, OnInit, Type } from '@angular/core';
import { of } from 'rxjs';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { OverlayRef } from './overlay-ref';

/** In the middle, from the left edge, from the bottom edge, or over the whole screen. */
export type OverlayPlace = 'middle' | 'left' | 'bottom' | 'everywhere';

/** The frame of an overlay. The browser keeps the focus in it and closes it on Escape. */
@Component({
  selector: 'app-overlay',
  imports: [NgComponentOutlet],
  templateUrl: './overlay.component.html',
  styleUrl: './overlay.component.css',
  host: {
    '(pointerdown)': 'onPress($event)',
    '(click)': 'onClick($event)',
    '(keydown.escape)': 'onEscape($event)',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OverlayComponent implements OnInit, AfterViewInit, OnDestroy {
  @Input({ required: true }) content!: Type<unknown>;
  @Input({ required: true }) overlayRef!: OverlayRef;
  @Input({ required: true }) label!: string;
  @Input({ required: true }) place!: OverlayPlace;
  @Input() width?: string;
  @Input() isDismissable = true;

  @ViewChild('dialog') private dialog?: ElementRef<HTMLDialogElement>;
  private readonly injector = inject(Injector);
  private readonly unsavedPage = inject(UnsavedPageService);
  protected contentInjector!: Injector;
  private isPressedOutside = false;
  private opener?: HTMLElement;

  ngOnInit(): void {
    this.contentInjector = Injector.create({
      parent: this.injector,
      providers: [{ provide: OverlayRef, useValue: this.overlayRef }],
    });
  }

  ngAfterViewInit(): void {
    this.opener = document.activeElement as HTMLElement;
    this.dialog?.nativeElement.showModal();
    // Whoever listens hears its name. In a field, the focus would call the keyboard of a phone.
    this.dialog?.nativeElement.focus();
  }

  ngOnDestroy(): void {
    this.dialog?.nativeElement.close();
    // An overlay that opens next finds the focus there. One that closes next may still cover the place.
    this.giveFocusBack();
    setTimeout(() => this.giveFocusBack());
  }

  /** The user leaves the overlay, and not only a choice of files in it, which tells so in the same way. */
  protected onCancel(event: Event): void {
    if (event.target !== this.dialog?.nativeElement) {
      return;
    }
    if (this.overlayRef.left.observed) {
      event.preventDefault();
      this.overlayRef.left.next();
    } else if (event.cancelable) {
      event.preventDefault();
      this.leave();
    }
  }

  /** After some presses of Escape, a browser closes the dialog whoever keeps it open. */
  protected onClose(): void {
    this.dialog?.nativeElement.showModal();
    this.leave();
  }

  protected onEscape(event: Event): void {
    if (!this.isDismissable) {
      event.preventDefault();
    }
  }

  /** A press that only ends outside, such as a selection of text, does not close. */
  protected onPress(event: Event): void {
    this.isPressedOutside = event.target === this.dialog?.nativeElement;
  }

  /** The second press of a double click meant the button that opened the overlay. */
  protected onClick(event: MouseEvent): void {
    if (
      event.detail < 2 &&
      this.isDismissable &&
      this.isPressedOutside &&
      event.target === this.dialog?.nativeElement
    ) {
      this.leave();
    }
  }

  private giveFocusBack(): void {
    if (document.activeElement === document.body) {
      this.opener?.focus();
    }
  }

  private leave(): void {
    const dialog = this.dialog?.nativeElement as Element;
    this.unsavedPage.leave(() => of(this.overlayRef.close()), [dialog]).subscribe();
  }
}
