import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';

/** A piece that holds elements, and where in it they stand. */
export interface DropPlace {
  readonly piece: ConfigPiece;
  /** In a grid. */
  readonly row?: string;
  readonly col?: string;
}

/** What the designer wants to know of the page. Its simulator provides one, and a player has none. */
export abstract class PageDesigner {
  /** Whether the page shows what is edited, or runs as it does for its users. */
  abstract isEditing(): boolean;
  /** Remembers which piece an element on the screen shows. */
  abstract markElement(host: HTMLElement, piece: ConfigPiece): void;
  /** Remembers where elements can be dropped. */
  abstract markPlace(host: HTMLElement, place: DropPlace): void;
  /** Tells beside the element whether it is hidden on phones, though it is seen here. */
  abstract markMissing(host: HTMLElement, isMissingOnPhones: boolean): void;
  /** Tells in the element's place why it can't be shown. */
  abstract showFailure(host: HTMLElement, piece: ConfigPiece, error: unknown): void;
}

/** Marks what holds the elements of a piece. Without a designer it does nothing. */
@Directive({ selector: '[appPlaceOf]' })
export class PlaceDirective implements OnInit {
  @Input({ required: true }) appPlaceOf!: ConfigPiece;
  @Input() placeRow?: string;
  @Input() placeCol?: string;

  private readonly designer = inject(PageDesigner, { optional: true });
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    const { appPlaceOf: piece, placeRow: row, placeCol: col } = this;
    this.designer?.markPlace(this.host, { piece, row, col });
  }
}
