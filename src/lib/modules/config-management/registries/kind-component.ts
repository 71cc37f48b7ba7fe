/** A component class, known here only as something that can be created. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- Only the injector knows what it is made with.
export type PieceComponent = new (...dependencies: any[]) => unknown;

/** The component of a kind. It comes with the first page that shows the kind. */
export class KindComponent {
  /** Undefined until it has come. */
  type?: PieceComponent;
  private arrival?: Promise<PieceComponent>;

  constructor(private readonly fetchType: () => Promise<PieceComponent>) {}

  /** Fetches the component, unless it is there or on its way. After a failure the next call tries again. */
  load(): Promise<PieceComponent> {
    this.arrival ??= this.fetchType().then(
      (type) => (this.type = type),
      (error: unknown) => {
        this.arrival = undefined;
        throw error;
      },
    );
    return this.arrival;
  }
}
