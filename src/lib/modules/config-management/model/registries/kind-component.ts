import { ClassOnDemand } from './class-on-demand';

/** A component class, known here only as something that can be created. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- Only the injector knows what it is made with.
export type PieceComponent = new (...dependencies: any[]) => unknown;

/** The component of a kind. */
export class KindComponent extends ClassOnDemand<PieceComponent> {
  /** Whether a view of it may come a moment after its page, as the entry of the kind says. */
  canWait = false;

  /** For the few kinds that stand on nearly every page: they come with the player itself. */
  static atHand(type: PieceComponent): KindComponent {
    const component = new KindComponent(() => Promise.resolve(type));
    component.type = type;
    return component;
  }
}
