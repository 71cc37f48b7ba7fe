import { Injectable } from '@angular/core';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { PageDesigner } from '#lib/elements/framework/page-designer';

/** Knows which piece each element in the simulator shows. */
@Injectable()
export class SimulatedPage extends PageDesigner {
  private readonly pieces = new WeakMap<Element, ConfigPiece>();

  override isEditing(): boolean {
    return ConfigParametersService.state.value === 'config';
  }

  override markElement(host: HTMLElement, piece: ConfigPiece): void {
    this.pieces.set(host, piece);
  }

  override markPlace(): void {
    // Nothing can be dropped yet.
  }

  override showFailure(host: HTMLElement, { id }: ConfigPiece, error: unknown): void {
    host.textContent = `${id} : ${error instanceof Error ? error.message : String(error)}`;
  }

  /** The id of the innermost piece at a place of the screen. */
  findId(target: EventTarget | null): string | undefined {
    const host = target instanceof Element ? target.closest('app-element') : null;
    return (host && this.pieces.get(host)?.id) || undefined;
  }

  /** The first element that shows a piece: rows of a list show the same one several times. */
  findHost(page: Element, id: string): Element | undefined {
    return [...page.querySelectorAll('app-element')].find(
      (host) => this.pieces.get(host)?.id === id,
    );
  }
}
