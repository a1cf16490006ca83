import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';

type ListRead<Item> = CellView<ReadState<Item[]>>;
type Merge<Item> = (main: Item[], extra: Item[]) => Item[];

function joinStates<Item>(main: ReadState<Item[]>, extra: Item[], merge: Merge<Item>): ReadState<Item[]> {
  if (extra.length === 0) return main;
  switch (main.status) {
    case 'ready':
      return { status: 'ready', value: merge(main.value, extra) };
    case 'empty':
      return { status: 'ready', value: extra };
    case 'unavailable':
      return main;
    default:
      return main.previous ? { ...main, previous: merge(main.previous, extra) } : main;
  }
}

/**
 * A list with the items of a second one merged in. Only the first one decides whether the read is loading, or has
 * failed.
 */
export function joinReads<Item>(
  main: ListRead<Item>,
  extra: ListRead<Item>,
  merge: Merge<Item>,
): ListRead<Item> {
  let last: { of: [unknown, unknown]; state: ReadState<Item[]> } | null = null;
  return {
    get() {
      const [one, other] = [main.get(), extra.get()];
      if (last?.of[0] !== one || last.of[1] !== other)
        last = { of: [one, other], state: joinStates(one, shownValue(other) ?? [], merge) };
      return last.state;
    },
    subscribe(fn) {
      const stops = [main.subscribe(fn), extra.subscribe(fn)];
      return () => stops.forEach((stop) => stop());
    },
  };
}
