import type {
  KindComponent,
  PieceComponent,
} from '#lib/config-management/model/registries/kind-component';
import type { InheritData } from '#lib/documents/config-document';
import { DefinitionExtends, SimpleProperty } from '#lib/shared/decorators/decorators';
import type { NamedServices, ServiceName } from '#lib/shared/named-services/named-services';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { InheritUtils } from './inherit-utils';

/** What a designer can place, nest and edit: a page, an element, an action or a record of one. */
@DefinitionExtends()
export class ConfigPiece {
  /** Unique within a project configuration. */
  @SimpleProperty(null)
  id!: string | null;

  @SimpleProperty(InheritUtils.initializeInheritData)
  inheritData!: InheritData;

  @SimpleProperty(false)
  isDismissed!: boolean;

  /** The registry name that the piece was made from, stored as its `class`. */
  pieceName!: string;

  /** What shows an element piece, once it has come. */
  kindComponent?: KindComponent;

  /** The designer's form for this kind of piece, which a phone lacks. */
  relatedConfigFormComponent?: PieceComponent;

  getConfigPieceAttributes(): Pick<ConfigPiece, 'id' | 'inheritData' | 'isDismissed'> {
    return { id: this.id, inheritData: this.inheritData, isDismissed: this.isDismissed };
  }

  getService<Name extends ServiceName>(name: Name): NamedServices[Name] {
    return StaticServiceAccessor.getService(name);
  }

  /** Shows an element piece. Undefined until it has come. */
  get relatedComponent(): PieceComponent | undefined {
    return this.kindComponent?.type;
  }

  /** The key of the class in the property registries; every subclass answers its own. */
  get className(): string {
    return 'ConfigPiece';
  }
}
