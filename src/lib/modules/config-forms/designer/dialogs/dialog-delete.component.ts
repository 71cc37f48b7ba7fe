/*
 * Lists the origins that are to be deleted, with the pieces that follow each of them, and closes
 * with one of three answers. It changes no piece itself: acting on the answer is up to whoever
 * opened the dialog.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import type { StoredPiece } from '#lib/documents/config-document';

/** An origin that is about to go, and what follows it. */
export interface DeletedOrigin {
  /**
   * Tracks the entry in the list, so an origin should have one entry with all its targets, not
   * several.
   */
  origin: string;
  targets: StoredPiece[];
}

/**
 * With "remove" the following pieces are to be deleted too, while "setNoOrigin" keeps them and
 * only cuts the tie to their origin.
 */
export type DeleteAnswer = 'cancel' | 'remove' | 'setNoOrigin';

/** Asks what becomes of the pieces that follow a deleted one. */
@Component({
  selector: 'app-dialog-delete-cmp',
  template: `
    <h2 class="title">Suppression</h2>
    <p>Cet élement est un élément parent et a pour enfant(s) :</p>
    <ul class="deleted">
      @for (entry of origins; track entry.origin) {
        <li>
          <span class="mono">{{ entry.origin }}</span>
          <ul>
            @for (target of entry.targets; track target) {
              <li class="mono quiet">{{ target.object.id }}</li>
            }
          </ul>
        </li>
      }
    </ul>
    <div class="foot">
      <button class="btn large" type="button" (click)="overlay.close('cancel')">Annuler</button>
      <button class="btn large" type="button" (click)="overlay.close('remove')">
        Supprimer toutes les cibles liées à cet élément et ses enfants
      </button>
      <button class="btn large" type="button" (click)="overlay.close('setNoOrigin')">
        Déconnecter toutes les cibles liées à cet élément et ses enfants de leur origine
      </button>
    </div>
  `,
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogDeleteComponent {
  protected readonly overlay = inject<OverlayRef<DeletedOrigin[], DeleteAnswer>>(OverlayRef);
  protected readonly origins = this.overlay.data;
}
