import { Injectable } from '@angular/core';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { ONLY_TRUE_ON_PHONES } from '#lib/config-forms/designer/form/general-items';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import type { DropPlace } from '#lib/elements/framework/page-designer';

/** A part of the screen that takes elements. */
export interface MarkedPlace extends DropPlace {
  readonly host: HTMLElement;
}

/** What the names above elements call a kind, where that is not the kind itself. */
const SHORT_NAMES: Record<string, string> = {
  SubmitButton: 'BUTTON',
  LabelAndTextQuestion: 'LABELANDTEXT',
  SynchroEmbedded: 'SYNCHRO',
};

/** Knows which piece each element in the simulator shows, and where others can be dropped. */
@Injectable()
export class SimulatedPage extends PageDesigner {
  private readonly pieces = new WeakMap<Element, ConfigPiece>();
  private readonly places = new WeakMap<Element, MarkedPlace>();

  override isEditing(): boolean {
    return ConfigParametersService.state.value === 'config';
  }

  override markElement(host: HTMLElement, piece: ConfigPiece): void {
    this.pieces.set(host, piece);
    const { id, pieceName, inheritData } = piece;
    // The style sheet shows them while the page is edited.
    host.dataset.name = `${nameKind(pieceName)} ${id}`;
    host.dataset.inherits = inheritData?.isOrigin ? 'origin' : inheritData?.origin ? 'target' : '';
  }

  override markPlace(host: HTMLElement, place: DropPlace): void {
    host.dataset.place = '';
    this.places.set(host, { ...place, host });
  }

  override markMissing(host: HTMLElement, isMissingOnPhones: boolean): void {
    if (isMissingOnPhones) {
      host.dataset.missing = ONLY_TRUE_ON_PHONES;
    } else {
      delete host.dataset.missing;
    }
  }

  override showFailure(host: HTMLElement, { id }: ConfigPiece, error: unknown): void {
    host.textContent = `${id} : ${error instanceof Error ? error.message : String(error)}`;
  }

  /** Each place after those around it. */
  findPlaces(page: Element): MarkedPlace[] {
    return [...page.querySelectorAll('[data-place]')].flatMap(
      (host) => this.places.get(host) ?? [],
    );
  }

  /** The innermost element at a place of the screen. */
  findElement(target: EventTarget | null): HTMLElement | null {
    return target instanceof Element ? target.closest<HTMLElement>('app-element') : null;
  }

  pieceOf(host: Element): ConfigPiece | undefined {
    return this.pieces.get(host);
  }

  /** The first element that shows a piece: rows of a list show the same one several times. */
  findHost(page: Element, id: string): Element | undefined {
    return [...page.querySelectorAll('app-element')].find(
      (host) => this.pieces.get(host)?.id === id,
    );
  }
}

/** "GridContainer" is a "GRID CONTAINER", "TextboxQuestion" a "TEXTBOX". */
function nameKind(kind: string): string {
  const words = kind.replace(/Question$/, '').replace(/(?<=[a-z])(?=[A-Z])/g, ' ');
  return SHORT_NAMES[kind] ?? words.toUpperCase();
}
