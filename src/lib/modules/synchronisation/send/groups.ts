/** Hands items on in groups of a size, one after another. Only the last one may be smaller. */
export class Groups<Item> {
  private waiting: Item[] = [];
  private waitingSize = 0;
  private latest = Promise.resolve();

  constructor(
    private readonly size: number,
    private readonly work: (group: Item[]) => Promise<void>,
    private readonly reportFailure: (error: unknown) => void,
  ) {}

  /** An item may count for several. */
  add(item: Item, size = 1): void {
    this.waiting.push(item);
    this.waitingSize += size;
    if (this.waitingSize >= this.size) {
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
    this.waitingSize = 0;
    this.latest = this.latest.then(() => this.work(group)).catch(this.reportFailure);
  }
}
