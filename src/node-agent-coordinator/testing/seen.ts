/** Keeps what happened, and lets a test wait for what hasn't yet. */
export interface Seen<Item> {
  readonly all: readonly Item[];
  add(item: Item): void;
  /** The first item that fits, or a later one by its number, also among those that have come already. */
  until<Wanted extends Item>(fits: (item: Item) => item is Wanted, number?: number): Promise<Wanted>;
  until(fits: (item: Item) => unknown, number?: number): Promise<Item>;
}

export function createSeen<Item>(): Seen<Item> {
  const all: Item[] = [];
  const waiting = new Set<() => void>();
  return {
    all,
    add(item) {
      all.push(item);
      for (const check of [...waiting]) check();
    },
    until: (fits: (item: Item) => unknown, number = 1) =>
      new Promise<Item>((resolve) => {
        const check = () => {
          const found = all.filter(fits)[number - 1];
          if (found === undefined) return;
          waiting.delete(check);
          resolve(found);
        };
        waiting.add(check);
        check();
      }),
  };
}
