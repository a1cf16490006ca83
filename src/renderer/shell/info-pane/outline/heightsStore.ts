import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';

export interface HeightsStore {
  /** In px, by key. A height outlives its element. */
  heights: CellView<ReadonlyMap<string, number>>;
  /** Measures the element under its key from now on; null ends that. */
  attach(key: string, element: Element | null): void;
}

const heightOf = ({ borderBoxSize: [box], contentRect }: ResizeObserverEntry) =>
  box?.blockSize ?? contentRect.height;

/** One observer measures the elements of all keys. */
export function createHeightsStore(): HeightsStore {
  const heights = createCell<ReadonlyMap<string, number>>(new Map(), { name: 'outline-heights' });
  const elements = new Map<string, Element>();
  const observer = new ResizeObserver((entries) => {
    const measured = new Map(entries.map((entry) => [entry.target, heightOf(entry)]));
    const before = heights.get();
    const changed = [...elements].flatMap(([key, element]) => {
      const px = measured.get(element);
      return px === undefined || px === before.get(key) ? [] : ([[key, px]] as const);
    });
    if (changed.length > 0) heights.set(new Map([...before, ...changed]));
  });
  return {
    heights,
    attach(key, element) {
      const old = elements.get(key) ?? null;
      if (old === element) return;
      if (old) observer.unobserve(old);
      elements.delete(key);
      if (!element) return;
      elements.set(key, element);
      observer.observe(element, { box: 'border-box' });
    },
  };
}
