/*
 * Keeps the photo and a list of edits, from which `draw` makes `canvas` anew and `show` copies it
 * to the screen. A finger's path gathers in `stroke`: `begin` starts it, `move` previews it on the
 * screen alone, and `end` makes it an edit, a place for text or nothing. Changes to the edits or
 * the text place go through `noteUnsaved`, so that leaving asks first. `save` closes the overlay
 * with a bitmap of the result.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  NgZone,
  ViewChild,
  inject,
} from '@angular/core';
import type { AfterViewInit, OnDestroy } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { EMPTY } from 'rxjs';
import type { Observable } from 'rxjs';
import { UnsavedForms } from '#lib/dynamic/navigation/unsaved-forms';
import type { UnsavedForm } from '#lib/dynamic/navigation/unsaved-forms';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { LeaveQuestion } from '#lib/shared/dialogs/leave-question';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { InitialFocusDirective } from '#lib/shared/directives/initial-focus.directive';
import type { Picture } from '#platform';
import { applyEdits, crop, drawLine, getArea, shadeAround, turn, write } from './photo-edits';
import type { PhotoEdit, Point } from './photo-edits';

/** What a finger on the photo does. */
type Tool = 'draw' | 'text' | 'crop';

/**
 * The first one is selected at the start.
 */
const COLOURS = ['#e53935', '#ffd600', 'white', 'black'];
/** Anything smaller was no choice of an area, as a share of the photo. */
const SMALLEST_CROP = 0.05;

/** Lets the user draw and write on a photo, cut it and turn it. A way back asks before that is lost. */
@Component({
  selector: 'app-photo-editor',
  imports: [InitialFocusDirective, TranslatePipe],
  templateUrl: './photo-editor.component.html',
  styleUrl: './photo-editor.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PhotoEditorComponent implements AfterViewInit, OnDestroy, UnsavedForm {
  readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  protected readonly tools = [
    { name: 'draw', icon: '\uf304' },
    { name: 'text', icon: '\uf031' },
    { name: 'crop', icon: '\uf125' },
  ] as const;
  protected readonly colours = COLOURS;
  protected tool: Tool = 'draw';
  protected colour = COLOURS[0];
  /**
   * Order matters: the points of an edit are in pixels of the canvas as the edits before it left
   * it, for example after a crop.
   */
  protected edits: PhotoEdit[] = [];
  /** Where the text being typed will stand. */
  protected textPlace?: Point;

  protected readonly overlayRef = inject<OverlayRef<ImageBitmap, Picture>>(OverlayRef);
  private readonly zone = inject(NgZone);
  /**
   * The service holds one shared collection, which whoever needs it first creates.
   */
  private readonly unsavedForms = (inject(UnsavedPageService).forms ??= new UnsavedForms());
  private readonly question = new LeaveQuestion();
  @ViewChild('screen') private readonly screen!: ElementRef<HTMLCanvasElement>;
  /** There while a text is typed. */
  @ViewChild('field') private readonly field?: ElementRef<HTMLInputElement>;
  /**
   * The photo with all edits applied, without the preview that the screen may show on top.
   */
  private canvas!: HTMLCanvasElement;
  /**
   * In pixels of the photo. Empty means that no finger is down, which `move` and `end` rely on.
   */
  private stroke: Point[] = [];

  ngAfterViewInit(): void {
    // The canvas element of the template exists only from here on.
    this.draw();
    // A finger moves many times between two frames, and no template depends on it.
    this.zone.runOutsideAngular(() =>
      this.screen.nativeElement.addEventListener('pointermove', (event) => this.move(event)),
    );
  }

  ngOnDestroy(): void {
    this.unsavedForms.withdraw(this);
    this.question.withdraw();
    // The editor owns the bitmap it was given and frees it, so the caller must not use it
    // afterwards.
    this.overlayRef.data.close();
  }

  settle(): Observable<unknown> {
    return EMPTY;
  }

  ask(): Observable<boolean> {
    return this.question.ask();
  }

  protected begin(event: PointerEvent): void {
    // With the capture, the canvas keeps getting the events of a finger that slides off it,
    // including the one that lifts it.
    this.screen.nativeElement.setPointerCapture(event.pointerId);
    this.stroke = [this.toPhoto(event)];
  }

  protected end(): void {
    // This empties `stroke` and returns its points in a new array, so the edit keeps its own and a
    // second end event finds nothing to do.
    const stroke = this.stroke.splice(0);
    if (stroke.length === 0) {
      return;
    }
    // Both sides of a crop are measured against the width. On a canvas 2000 pixels wide the limit
    // is 100, so an area of 300 by 90 is refused.
    const area = getArea(stroke[0], stroke[stroke.length - 1], this.canvas);
    if (this.tool === 'text') {
      // The text stands where the finger first touched. Nothing is redrawn yet, so the unsaved
      // state must be noted here.
      [this.textPlace] = stroke;
      this.noteUnsaved();
    } else if (this.tool === 'draw') {
      this.add(drawLine(stroke, this.colour));
    } else if (Math.min(area.width, area.height) > this.canvas.width * SMALLEST_CROP) {
      this.add(crop(area));
    } else {
      // Repaints the screen to remove the shading of a crop that was too small.
      this.show();
    }
  }

  /**
   * An empty text adds no edit, but still gives up the place.
   */
  protected addText(text: string): void {
    if (text && this.textPlace) {
      this.add(write(text, this.textPlace, this.colour));
    }
    this.textPlace = undefined;
    this.noteUnsaved();
  }

  protected turn(): void {
    // This is the imported edit, not the method of the same name.
    this.add(turn);
  }

  protected undo(): void {
    // With no edits left, `pop` does nothing. A text place that is still open stays, and keeps the
    // editor unsaved.
    this.edits.pop();
    this.draw();
  }

  protected async save(): Promise<void> {
    // Text still in the field counts as finished. It has to be added before the bitmap is made,
    // since adding it replaces `canvas`.
    this.addText(this.field?.nativeElement.value ?? '');
    // The result is a new bitmap, which outlives the photo that `ngOnDestroy` closes.
    this.overlayRef.close(await createImageBitmap(this.canvas));
  }

  private add(edit: PhotoEdit): void {
    this.edits.push(edit);
    this.draw();
  }

  private draw(): void {
    // Starting from the photo each time means that undo needs no reverse of an edit.
    this.canvas = applyEdits(this.overlayRef.data, this.edits);
    this.show();
    this.noteUnsaved();
  }

  private noteUnsaved(): void {
    if (this.edits.length > 0 || this.textPlace) {
      this.unsavedForms.add(this);
    } else {
      this.unsavedForms.withdraw(this);
    }
  }

  /** Shows what the finger does, which becomes an edit when it leaves the photo. */
  private move(event: PointerEvent): void {
    // A mouse also sends moves while no button is pressed.
    if (this.stroke.length === 0) {
      return;
    }
    const point = this.toPhoto(event);
    this.stroke.push(point);
    // The clean canvas goes first, or the previews of earlier moves would pile up under this one.
    this.show();
    if (this.tool === 'draw') {
      // The preview uses the same function as the final edit, so both look alike.
      drawLine(this.stroke, this.colour)(this.screen.nativeElement);
    } else if (this.tool === 'crop') {
      shadeAround(getArea(this.stroke[0], point, this.canvas))(this.screen.nativeElement);
    }
  }

  private show(): void {
    const screen = this.screen.nativeElement;
    const { width, height } = this.canvas;
    // Setting the size of a canvas clears it, even to the same value, so this is done only after a
    // crop or turn has changed it.
    if (screen.width !== width || screen.height !== height) {
      Object.assign(screen, { width, height });
    }
    screen.getContext('2d')?.drawImage(this.canvas, 0, 0);
  }

  /**
   * Turns a position on the element into pixels of the photo, which is usually shown at another
   * size. With 2400 pixels shown 400 wide, an offset of 100 becomes 100 × 2400 / 400 = 600.
   */
  private toPhoto({ offsetX, offsetY }: PointerEvent): Point {
    const { clientWidth, clientHeight, width, height } = this.screen.nativeElement;
    return { x: (offsetX * width) / clientWidth, y: (offsetY * height) / clientHeight };
  }
}
