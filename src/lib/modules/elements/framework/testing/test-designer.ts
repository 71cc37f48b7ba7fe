import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import type { DropPlace } from '#lib/elements/framework/page-designer';

/** A designer that remembers what the page tells it. */
export class TestDesigner extends PageDesigner {
  /** The ids of the pieces on the screen. */
  readonly elements = new Map<HTMLElement, string | null>();
  /** The id of the piece that each place belongs to, with row and column in a grid. */
  readonly places: string[] = [];
  /** What no phone shows. */
  readonly missing = new Set<HTMLElement>();
  readonly failures: string[] = [];

  override isEditing(): boolean {
    return ConfigParametersService.state.value === 'config';
  }

  override markElement(host: HTMLElement, { id }: ConfigPiece): void {
    this.elements.set(host, id);
  }

  override markPlace(_host: HTMLElement, { piece, row, col }: DropPlace): void {
    this.places.push([piece.id, row, col].filter(Boolean).join(' '));
  }

  override markMissing(host: HTMLElement, isMissingOnPhones: boolean): void {
    this.missing[isMissingOnPhones ? 'add' : 'delete'](host);
  }

  override showFailure(_host: HTMLElement, { id }: ConfigPiece, error: unknown): void {
    this.failures.push(`${id}: ${(error as Error).message}`);
  }
}
