/*
 * Marks a piece as an origin, gives it a label, and makes it follow another piece or none. Mark
 * and label are written to the edited part and wait there like other typed changes, while choosing
 * an origin first asks and then rewrites the part. Saving goes past the form around it: this piece
 * alone is sent to the manager, and the open pieces are then read again so that what was typed
 * elsewhere is kept.
 */
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import type { OnChanges } from '@angular/core';
import { filter } from 'rxjs';
import { getPotentialOrigins } from '#lib/config-management/online/editing/origins';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type { StoredPiece } from '#lib/documents/config-document';
import { ChosenEntryDirective } from '#lib/config-forms/designer/fields/chosen-entry.directive';
import { HelpComponent } from '#lib/config-forms/designer/fields/help.component';
import type { EditedPart } from './edited-part';
import { applyOriginTo, getStored } from './follow-origin';
import { findCurrent } from './open-piece';
import { OpenPiecesService } from './open-pieces.service';

/** Makes a piece an origin that others can follow, or lets it follow one. */
@Component({
  selector: 'app-inherit-parent',
  imports: [CdkMenu, CdkMenuItem, CdkMenuTrigger, ChosenEntryDirective, HelpComponent],
  templateUrl: './origin-panel.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OriginPanelComponent implements OnChanges {
  @Input({ required: true }) part!: EditedPart;

  protected potentialOrigins: StoredPiece[] = [];
  /** A piece that was just added can't be named by others yet. */
  protected isStored = false;

  protected readonly orphanHelp =
    'La sauvegarde sans supprimer les éléments oprhelins des cibles permet de préserver les éléments ' +
    "existants dans les cibles mais pas dans l'origine.\n\nPar exemple si l'origine est est dropdown, on " +
    "conservera les options étant uniquement dans les cibles et pas dans l'origine";

  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  private readonly openPieces = inject(OpenPiecesService);

  ngOnChanges(): void {
    // Worked out once for each change of the input, as both the getter below and choose() look
    // origins up in this list.
    this.potentialOrigins = getPotentialOrigins(getStored(this.part));
    this.isStored = !!ConfigBrowserService.getConfigPieceById(this.part.id);
  }

  /** What stands inside a named origin is followed, but never offered. "Aucun" can be chosen all the same. */
  protected get isFollowingUnnamed(): boolean {
    // With no origin this is false, as it is with an origin on offer. It is true only for an
    // origin id that the list lacks, which then needs an entry of its own to be shown.
    const { origin } = this.part.inheritData;
    return !!origin && !this.potentialOrigins.some(({ object }) => object.id === origin);
  }

  protected setOrigin(isOrigin: boolean): void {
    // The other entries are copied along, since the write replaces inheritData as a whole: without
    // the spread, the origin and the label would be lost.
    this.part.write('inheritData', { ...this.part.inheritData, isOrigin });
  }

  protected setLabel(originLabel: string): void {
    this.part.write('inheritData', { ...this.part.inheritData, originLabel });
  }

  protected choose(originId: string): void {
    // An id that is not on offer finds nothing and becomes null, which stands for following no
    // origin. The question and the later call both depend on this.
    const origin = this.potentialOrigins.find(({ object }) => object.id === originId) ?? null;
    const question = origin
      ? {
          title: `Appliquer l'origine ${originId} ?`,
          message:
            "Attention, l'ensemble des paramatères et enfants de cet élément seront SUPPRIMES\n" +
            "et remplacés par les paramètres et enfants de l'élement d'origine.",
        }
      : {
          title: "Supprimer l'héritage ?",
          message:
            'Attention, les paramètres et enfants de cet éléments seront conservés\n' +
            "mais n'hériteront plus de leurs éléments d'origine respectifs",
        };
    // Only a yes passes the filter. After a refusal the part is left as it was, for nothing is
    // written before the answer.
    this.notices
      .ask(question)
      .pipe(filter(Boolean))
      .subscribe(() => {
        applyOriginTo(this.part, origin);
        this.notices.show('Merci de sauvegarder la configuration !');
      });
  }

  /** Saves this piece alone, with what was typed in it, and brings all that follows it in step. */
  protected save(orphanRemove: boolean): void {
    // Remembered by id and before the save, because saving replaces the stored pieces and the
    // element in hand must then be looked up anew.
    const inHand = StaticOnlineConfig.focusedElement.value.raw?.object.id;
    // Takes the piece as it is stored by now, with the changes typed in this part. When nothing is
    // found there is nothing to save, and the manager isn't called.
    const elementRaw = findCurrent(this.part);
    const updatePageRoute = StaticConfig.currentState.value.currentRoute;
    if (
      elementRaw &&
      this.manager.saveConfigRaw({
        type: 'updateElement',
        updatePageRoute,
        elementRaw,
        orphanRemove,
      })
    ) {
      // Runs only when the manager reports success. Changes that are stored by now equal the
      // configuration and stop counting, while others, such as those typed in the piece around
      // this one, are carried over.
      this.openPieces.reread(inHand);
    }
  }
}
