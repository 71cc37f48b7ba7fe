/*
 * Copies one element into the local store and pastes it into the page on screen, with a new place
 * at the end of its parent. Copying and pasting share nothing but the key in the store, so the two
 * can happen on different pages or in different sessions. A paste picks the parent, hands the copy
 * to the manager and, if that accepts it, puts the new element in hand.
 */
import { Injectable, inject } from '@angular/core';
import { holdsQuestions } from '#lib/config-forms/designer/simulator/drag-drop.service';
import { copyPiece } from '#lib/config-management/online/editing/copy-piece';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { findLineage, piecesIn } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';

const KEY = 'copyPasteElement';

/** Keeps a copied element, also for another page and another day. */
@Injectable({ providedIn: 'root' })
export class ElementClipboardService {
  private readonly accessStore = inject(AccessStoreService);
  private readonly updateStore = inject(UpdateStoreService);
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);

  copyElement(stored: StoredPiece): void {
    this.updateStore.setData(KEY, stored, true);
    this.notices.show('Copie effectuée');
  }

  /** The copy becomes the last element of the page on screen, or of the form in hand if it is a question. */
  pasteElement(): void {
    // The cast only names the expected shape; what was kept may come from an earlier session, and
    // the next check covers no more than its absence.
    const kept = this.accessStore.getData(KEY, 'static', true) as StoredPiece | null | undefined;
    const route = StaticConfig.currentState.value.currentRoute;
    const page = ConfigBrowserService.getPage(route);
    if (!kept || !page) {
      this.notices.show('Aucun élément sauvegardé');
      return;
    }
    const copy = copyPiece(kept);
    // Nothing needs to be in hand: the id is then undefined.
    const inHand = StaticOnlineConfig.focusedElement.value.raw?.object.id;
    const isQuestion = StaticDecoder.elementDeclarations.some(
      (kind) => kind?.name === copy.class && kind.elementType === 'question',
    );
    // The lineage starts at the element in hand and goes outwards, so the innermost piece that can
    // hold this class is found, possibly the element itself.
    const form = findLineage(page, inHand).find((piece) => holdsQuestions(piece, copy.class));
    // Anything that is not a question goes to the page, even if a form was found around the
    // element in hand.
    const parent = (isQuestion && form) || page;
    // Counted before the copy is inserted: a parent with three elements gives the order 3, one
    // past the last when counting from 0.
    copy.object.order = piecesIn(parent.object.elements).length;
    if (this.manager.pasteElement(copy, route, parent)) {
      StaticOnlineConfig.updateFocusedElement(copy);
    }
  }
}
