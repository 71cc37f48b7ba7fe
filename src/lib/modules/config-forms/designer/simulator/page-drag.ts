/*
 * Turns the browser's drag events over the simulated page into a landing, draws its marks and
 * hands the drop to DragDropService. That service holds what is dragged: a piece taken from the
 * page carries an id there, one from the palette has none. `follow` has to run first, as the
 * searches and measurements start from the element it stores. Dragging over the page only moves
 * the marks; the drop works out its landing afresh from its own coordinates, and `end` then clears
 * both the marks and the dragged piece.
 */
import { Injectable, NgZone, inject } from '@angular/core';
import { auditTime, filter, fromEvent, tap } from 'rxjs';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { DragDropService } from './drag-drop.service';
import type { Landing } from './drag-drop.service';
import { SimulatedPage } from './simulated-page';

/** Where the marks of a landing stand on the screen, and what they say. */
interface LandingMarks {
  on: string;
  after: string;
  place: string;
  line: string;
}

/** Follows what is dragged over the simulated page, from the palette or from another place of the page. */
@Injectable()
export class PageDrag {
  marks?: LandingMarks;

  private readonly zone = inject(NgZone);
  private readonly page = inject(SimulatedPage);
  private readonly dragDrop = inject(DragDropService);
  private readonly notices = inject(NoticesService);
  private emulator!: HTMLElement;

  /** Whether something is on its way from the palette, or over the page. */
  get isUnderWay(): boolean {
    const { dragged } = this.dragDrop;
    // A piece from the palette counts as soon as it is dragged, one moved within the page only
    // once it has marks.
    return !!this.marks || (!!dragged && !dragged.id);
  }

  follow(emulator: HTMLElement): void {
    this.emulator = emulator;
    // These come many times a second, and mostly change nothing.
    this.zone.runOutsideAngular(() => {
      // `preventDefault` stands before `auditTime`, because the browser reads it while the event
      // is dispatched: 50 ms later it would already have refused the drop.
      fromEvent<DragEvent>(emulator, 'dragover')
        .pipe(
          filter(() => !!this.dragDrop.dragged && this.page.isEditing()),
          tap((event) => event.preventDefault()),
          auditTime(50),
        )
        .subscribe((event) => this.mark(this.findLanding(event)));
    });
    // The browser reads `draggable` after the press, so it is set here, in the capture phase,
    // before an element of the page can stop the event.
    emulator.addEventListener('mousedown', (event) => this.makeDraggable(event), { capture: true });
    emulator.addEventListener('dragstart', (event) =>
      this.take(event, this.page.findElement(event.target)),
    );
    emulator.addEventListener('dragend', () => this.end());
    emulator.addEventListener('dragleave', (event) => this.onDragLeave(event));
    emulator.addEventListener('drop', (event) => this.onDrop(event));
  }

  /** Only while the page is edited: otherwise texts can be selected, as in the player. */
  private makeDraggable({ target }: Event): void {
    const host = this.page.findElement(target);
    if (host) {
      host.draggable = this.page.isEditing();
    }
  }

  /** Begins to drag an element of the page. */
  take(event: DragEvent, host: Element | null | undefined): void {
    const piece = host && (this.page.pieceOf(host) as ElementDefinitionAbstract | undefined);
    if (piece?.id && this.page.isEditing()) {
      const { id, pieceName: kind, elementType } = piece;
      this.dragDrop.begin(event, { id, kind, elementType });
    }
  }

  private onDragLeave({ relatedTarget }: DragEvent): void {
    // This event also comes when the pointer passes from one child to the next. `relatedTarget`
    // then still lies in the emulator, and the marks stay.
    if (!this.emulator.contains(relatedTarget as Node | null)) {
      this.marks = undefined;
    }
  }

  private onDrop(event: DragEvent): void {
    const { dragged } = this.dragDrop;
    if (dragged && this.page.isEditing()) {
      event.preventDefault();
      const landing = this.findLanding(event);
      if (landing) {
        this.notices.clear();
        this.dragDrop.drop(landing, (element) => this.page.pieceOf(element)?.id ?? undefined);
      } else {
        this.notices.show(
          dragged.elementType === 'question'
            ? 'Une question va dans un formulaire : déposez-la dans le cadre de celui-ci'
            : "Rien ne se dépose ici : visez la page ou l'un de ses éléments",
        );
      }
    }
    this.end();
  }

  end(): void {
    this.dragDrop.dragged = undefined;
    this.marks = undefined;
  }

  private findLanding({ clientX, clientY }: DragEvent): Landing | undefined {
    const { dragged } = this.dragDrop;
    // A container can't land in itself, so its own place and those inside it are left out;
    // `contains` is also true for the element itself. Pieces from the palette keep all places.
    const own = dragged?.id && this.page.findHost(this.emulator, dragged.id);
    const places = this.page
      .findPlaces(this.emulator)
      .filter(({ host }) => !own || !own.contains(host));
    return this.dragDrop.findLanding(places, clientX, clientY);
  }

  private mark(landing: Landing | undefined): void {
    const marks = landing && this.describe(landing);
    // Each landing gives a new object, so the contents are compared. Angular's zone is entered
    // only when the marks differ.
    if (JSON.stringify(marks) !== JSON.stringify(this.marks)) {
      this.zone.run(() => (this.marks = marks));
    }
  }

  private describe({ place, after, beside }: Landing): LandingMarks {
    const frame = this.emulator.getBoundingClientRect();
    const box = place.host.getBoundingClientRect();
    const left = box.left - frame.left;
    const top = box.top - frame.top;
    // Without `after` the line lies on the top edge of the place. With a frame at 60 and an
    // `after` that ends at 180, `line` is 120 and is drawn from 119.
    const line = (after?.getBoundingClientRect().bottom ?? box.top) - frame.top;
    const side = beside?.getBoundingClientRect();
    // A landing beside the element it follows is marked on that element's right edge, otherwise on
    // the left edge of `beside`.
    const edge = (side && (beside === after ? side.right : side.left)) ?? 0;
    return {
      on: place.piece.id ?? '',
      after: (after && this.page.pieceOf(after)?.id) ?? 'first-place-container',
      place: `left: ${left}px; top: ${top}px; width: ${box.width}px; height: ${box.height}px`,
      line: side
        ? `left: ${edge - frame.left - 1}px; top: ${side.top - frame.top}px; width: 3px; height: ${side.height}px`
        : `left: ${left}px; top: ${line - 1}px; width: ${box.width}px`,
    };
  }
}
