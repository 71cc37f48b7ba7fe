import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import { ConfigPiece } from './config-piece';

/** A small piece that is part of an element or an action, such as a filter or a condition. */
@DefinitionExtends('ConfigPiece')
export class ConfigHelper extends ConfigPiece {
  getBaseAttributes(): ReturnType<ConfigPiece['getConfigPieceAttributes']> {
    return this.getConfigPieceAttributes();
  }

  override get className(): string {
    return 'ConfigHelper';
  }
}
