/*
 * Edits the element in hand. The shared focusedElement is the hub: choosing an element anywhere
 * sends it through there, and the subscription opens the matching piece from OpenPiecesService,
 * which keeps typed values while other elements are shown. Saving applies those values to the
 * stored element, and only a success makes the service forget them. Stored elements are looked up
 * again by id before each action, as they may have been replaced or deleted since the form opened.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { Router } from '@angular/router';
import { BehaviorSubject, filter, map, of, switchMap } from 'rxjs';
import type { Observable, Subscription } from 'rxjs';
import type { FormItem } from '#lib/config-forms/designer/form/form-definition';
import { FormItemsComponent } from '#lib/config-forms/designer/form/form-items.component';
import { findForm, layoutWhole } from '#lib/config-forms/designer/form/form-layout';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { FormInHand } from '#lib/config-forms/designer/fields/form-in-hand';
import { DialogDeleteComponent } from '#lib/config-forms/designer/dialogs/dialog-delete.component';
import type {
  DeleteAnswer,
  DeletedOrigin,
} from '#lib/config-forms/designer/dialogs/dialog-delete.component';
import type { DeleteBehavior } from '#lib/config-management/online/editing/edit-pieces';
import { findTargetsByOriginId } from '#lib/config-management/online/editing/origins';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import type { StoredPiece } from '#lib/documents/config-document';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { findLineage, isPage } from '#lib/config-management/online/tree/pieces';
import { openPage } from '#lib/dynamic/navigation/page-address';
import { ElementClipboardService } from './element-clipboard.service';

/** Shows the form of the element in hand, and saves it. */
@Component({
  selector: 'app-element-fc',
  imports: [FormItemsComponent],
  templateUrl: './element-config-form.component.html',
  providers: [{ provide: FormInHand, useExisting: ElementConfigFormComponent }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ElementConfigFormComponent implements FormInHand, OnDestroy {
  /**
   * Undefined while nothing is in hand; the form then has no items.
   */
  protected piece?: OpenPiece;

  private readonly router = inject(Router);
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  private readonly openPieces = inject(OpenPiecesService);
  private readonly overlays = inject(OverlayService);
  private readonly clipboard = inject(ElementClipboardService);
  private readonly focus: Subscription;

  constructor() {
    // Replaces the shared subject, so nothing is in hand when the tab opens. This must precede the
    // subscription below, which would otherwise listen to the old subject; whoever subscribed
    // before this point no longer hears of changes.
    StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});
    this.focus = StaticOnlineConfig.focusedElement.subscribe(({ raw }) => {
      // A focus without raw clears the form. A BehaviorSubject emits on subscribing, so this runs
      // once during construction already.
      this.piece = raw && this.openPieces.open(raw);
    });
  }

  ngOnDestroy(): void {
    // The subject is static and outlives the component, so without this it would keep the
    // component alive and go on opening pieces for it.
    this.focus.unsubscribe();
  }

  /** The page on screen says so itself, at its settings. */
  protected get otherChanged(): OpenPiece[] {
    const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
    // Lists other pieces with unsaved changes, without the one already in the form.
    return this.openPieces.changed.filter(
      (piece) => piece !== this.piece && piece.id !== page?.object.id,
    );
  }

  protected get items(): readonly FormItem[] {
    return this.piece ? layoutWhole(this.piece.values as ConfigPiece) : [];
  }

  protected headingOf(opened: OpenPiece): string {
    const piece = opened.values as ConfigPiece;
    // The name of the piece steps in only if its form defines no heading. A heading that is not a
    // string is worked out from the values of the opened piece.
    const { heading = piece.pieceName } = findForm(piece);
    return typeof heading === 'string' ? heading : opened.ask(heading);
  }

  protected show(piece: OpenPiece): void {
    const stored = ConfigBrowserService.getConfigPieceById(piece.id);
    // The element was deleted meanwhile: its form stays only as long as the service still holds
    // the piece.
    if (!stored) {
      // What was typed can still be copied.
      this.piece = this.openPieces.holds(piece) ? piece : undefined;
      this.notices.show(`L'élément ${piece.id} n'existe plus dans la configuration`);
    } else if (isPage(stored)) {
      // A page is not put in hand but opened, since its settings have a place of their own.
      void openPage(this.router, stored.object.route as string);
    } else {
      // The piece is not set here; the subscription in the constructor does it, so the form and
      // everyone else who listens get the same element.
      StaticOnlineConfig.updateFocusedElement(stored);
    }
  }

  protected takeBack(piece: OpenPiece): void {
    // Comes before show, which asks the service whether it still holds the piece when the element
    // no longer exists.
    this.openPieces.forget(piece);
    this.show(piece);
  }

  /**
   * Callable by what this component contains, through the FormInHand token under which it provides
   * itself.
   */
  saveWithStyles(): void {
    if (this.piece) {
      this.saveElement(this.piece, 'updateElementAndStyle');
    }
  }

  /** What is refused stays in the form. */
  protected saveElement(
    piece: OpenPiece,
    type: 'updateElement' | 'updateElementAndStyle' = 'updateElement',
  ): void {
    // A plain save without changes is skipped, but one with styles goes on, as changeCount does
    // not have to show a change for it.
    if (piece.changeCount === 0 && type === 'updateElement') {
      return;
    }
    const stored = ConfigBrowserService.getConfigPieceById(piece.id);
    if (!stored) {
      this.notices.show(`L'élément ${piece.id} n'existe plus dans la configuration`);
      return;
    }
    // The changes are applied to the element as it is stored now, not to the one that was read
    // when the form opened.
    const isSaved = this.manager.saveConfigRaw({
      type,
      updatePageRoute: StaticConfig.currentState.value.currentRoute,
      elementRaw: piece.applyTo(stored),
      orphanRemove: false,
    });
    if (isSaved) {
      // Reached only on success, so a refused save leaves the typed values with the service; show
      // then starts again from the stored element.
      this.openPieces.forget(piece);
      this.show(piece);
    }
  }

  /** With what was typed, and with what was dropped into it since the form opened. */
  protected copyElement(piece: OpenPiece): void {
    this.clipboard.copyElement(piece.current);
  }

  /** What holds the element, from the page inwards. */
  protected aroundOf({ id }: OpenPiece): StoredPiece[] {
    const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
    // The lineage runs from the element outwards. For a question in a form on a page it is
    // question, form, page: dropping the first leaves form, page, reversing gives page, form, and
    // slice(1) leaves just the form. An unknown page gives an empty list.
    const [, ...around] = page ? findLineage(page, id) : [];
    return around.reverse().slice(1);
  }

  protected select(stored: StoredPiece): void {
    StaticOnlineConfig.updateFocusedElement(stored);
  }

  protected deleteElementBeforeConfirmation(piece: OpenPiece): void {
    const stored = ConfigBrowserService.getConfigPieceById(piece.id);
    if (!stored) {
      return;
    }
    const title = `Supprimer ${stored.class}`;
    // Two questions in a row: a refusal of the first stops at filter, so the second is never asked
    // and nothing is deleted.
    this.notices
      .ask({
        title,
        message: 'Êtes-vous sûr de supprimer cet élément ?',
        confirmButtonText: 'Supprimer',
        isDeletion: true,
      })
      .pipe(
        filter(Boolean),
        switchMap(() => this.askForTargets(stored)),
      )
      .subscribe((behavior) => {
        // The order matters: deleteElement runs only if the answer is not 'cancel', and the typed
        // values are given up only once it has succeeded. The empty focus then clears the form
        // through the subscription.
        if (behavior !== 'cancel' && this.manager.deleteElement(stored, behavior)) {
          this.openPieces.forget(piece);
          StaticOnlineConfig.focusedElement.next({});
        }
      });
  }

  /** Only the designer knows what becomes of the pieces that follow a deleted one. */
  private askForTargets(stored: StoredPiece): Observable<DeleteBehavior | 'cancel'> {
    // Gathers, for the children of the element, the pieces that name them as their origin.
    // Children nobody follows are left out, and if none remains the dialog is skipped. Closing the
    // dialog without an answer counts as 'cancel', so it never deletes.
    const data = ConfigBrowserService.getElementChildren(stored)
      .map(({ object: { id: origin = '' } }) => ({
        origin,
        targets: findTargetsByOriginId(origin),
      }))
      .filter(({ targets }) => targets.length > 0);
    return data.length === 0
      ? of('shouldNotHaveTargets')
      : this.overlays
          .open<DeletedOrigin[], DeleteAnswer>(DialogDeleteComponent, {
            data,
            label: 'Suppression',
            width: '750px',
          })
          .closed.pipe(map((answer) => answer ?? 'cancel'));
  }

  protected submit(event: Event): void {
    event.preventDefault();
    // Unlike submit(), requestSubmit() validates the fields and fires the submit event. The
    // handler must sit on the form itself, as currentTarget is the element that listens.
    (event.currentTarget as HTMLFormElement).requestSubmit();
  }
}
