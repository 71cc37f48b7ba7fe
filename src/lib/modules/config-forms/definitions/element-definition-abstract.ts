import { Subject, share, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ElementType } from '#lib/config-management/model/registries/registry-entry';
import {
  DefinitionExtends,
  InheritableProperty,
  SimpleProperty,
} from '#lib/shared/decorators/decorators';
import { ConfigPiece } from './config-piece';

/** What can stand on a page: a block or a question. */
@DefinitionExtends('ConfigHelper')
export abstract class ElementDefinitionAbstract extends ConfigPiece {
  /** The place among the siblings. */
  @SimpleProperty(null)
  order!: number | null;

  /** Only stored: components get their level from what they stand in. */
  @SimpleProperty(null)
  level!: number | null;

  @SimpleProperty(null)
  col!: string | null;

  @SimpleProperty(null)
  row!: string | null;

  @InheritableProperty(null)
  colSpan!: string | null;

  @InheritableProperty(null)
  rowSpan!: string | null;

  /** An expression that decides whether the element shows. Without one it always does. */
  @InheritableProperty(null)
  dynamicCondition!: string | null;

  /** When false, dynamic events and changes of the form ask for the condition again. */
  @InheritableProperty(true)
  checkConditionOnlyOnce!: boolean;

  /** Whether each dynamic event makes the component update. */
  @InheritableProperty(false)
  updateOnEvent!: boolean;

  elementType!: ElementType;

  /** Tells every component that shows this element to update. */
  readonly updateObs = new Subject<void>();

  private updateSignals?: Observable<unknown>;

  constructor() {
    super();
    this.setElementType();
  }

  setElementType(): void {
    throw new Error('setElementType must be defined in children');
  }

  /**
   * Signals an update on each event while somebody listens. The rows of a list all show this one
   * element, and each has to update once.
   */
  signalUpdatesOn(events: Observable<unknown>): Observable<unknown> {
    this.updateSignals ??= events.pipe(
      tap(() => this.updateObs.next()),
      share(),
    );
    return this.updateSignals;
  }

  /** Completes an element that the designer has just added. */
  onCreate(): void {}

  override get className(): string {
    return 'ElementDefinitionAbstract';
  }
}
