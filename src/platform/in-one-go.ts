interface Waiting<Item, Result> {
  item: Item;
  resolve: (result: Result) => void;
  reject: (error: unknown) => void;
}

/**
 * Does the work for all that has come while it was busy, since each durable transaction waits for the disk. Where
 * that fails, each is done by itself: one that can't be stored must not take the others with it.
 */
export function inOneGo<Item, Result>(
  work: (items: Item[]) => Promise<Result[]>,
): (item: Item) => Promise<Result> {
  let waiting: Waiting<Item, Result>[] = [];
  let isBusy = false;
  const workOn = async (): Promise<void> => {
    isBusy = true;
    while (waiting.length > 0) {
      const all = waiting;
      waiting = [];
      const items = all.map(({ item }) => item);
      const results = all.length > 1 && (await work(items).catch(() => null));
      if (results) {
        all.forEach(({ resolve }, index) => resolve(results[index]));
        continue;
      }
      for (const { item, resolve, reject } of all) {
        await work([item]).then(([result]) => resolve(result), reject);
      }
    }
    isBusy = false;
  };
  return (item) =>
    new Promise((resolve, reject) => {
      waiting.push({ item, resolve, reject });
      if (!isBusy) {
        void workOn();
      }
    });
}
