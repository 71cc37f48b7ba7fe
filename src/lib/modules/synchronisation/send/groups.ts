/** Hands items on in groups of a size, one after another. Only the last one may be smaller. */
export class Groups<Item> {
  private waiting: Item[] = [];
  private latest = Promise.resolve();

  constructor(
    private readonly size: number,
    private readonly work: (group: Item[]) => Promise<void>,
    private readonly reportFailure: (error: unknown) => void,
  ) {}

  add(item: Item): void {
    this.waiting.push(item);
    if (this.waiting.length >= this.size) {
      this.handOn();
    }
  }

  /** Answers when all items that came so far are worked on. */
  done(): Promise<void> {
    if (this.waiting.length > 0) {
      this.handOn();
    }
    return this.latest;
  }

  private handOn(): void {
    const group = this.waiting;
    this.waiting = [];
    this.latest = this.latest.then(() => this.work(group)).catch(this.reportFailure);
  }
}
