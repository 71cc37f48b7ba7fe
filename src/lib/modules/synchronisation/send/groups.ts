/** Hands items on in groups: those that come while a group is worked on form the next one. */
export class Groups<Item> {
  private waiting: Item[] = [];
  private latest = Promise.resolve();

  constructor(
    private readonly work: (group: Item[]) => Promise<void>,
    private readonly reportFailure: (error: unknown) => void,
  ) {}

  add(item: Item): void {
    this.waiting.push(item);
    if (this.waiting.length === 1) {
      this.latest = this.latest
        .then(() => this.work(this.waiting.splice(0)))
        .catch(this.reportFailure);
    }
  }

  /** Answers when all items that came so far are worked on. */
  done(): Promise<void> {
    return this.latest;
  }
}
