import { expect, test, vi } from 'vitest';
import { createHeightsStore } from './heightsStore.ts';

test('heights are updated with their elements, kept after those are gone, and reported only if changed', () => {
  let tell: ResizeObserverCallback = () => {};
  const observed = new Set<unknown>();
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(callback: ResizeObserverCallback) {
        tell = callback;
      }
      observe = (element: unknown) => observed.add(element);
      unobserve = (element: unknown) => observed.delete(element);
    },
  );
  const { heights, attach } = createHeightsStore();
  vi.unstubAllGlobals();
  const [first, second] = [{}, {}] as Element[];
  const measure = (target: unknown, blockSize?: number) =>
    tell(
      [{ target, borderBoxSize: blockSize ? [{ blockSize }] : [], contentRect: { height: 7 } }] as never,
      {} as never,
    );

  attach('a', first!);
  measure(first, 40);
  const told = vi.fn();
  heights.subscribe(told);
  measure(first, 40);
  expect(told).not.toHaveBeenCalled();
  attach('a', second!);
  measure(first, 50);
  measure(second);
  expect([...heights.get()]).toEqual([['a', 7]]);
  attach('a', null);
  expect([[...heights.get()], observed.size]).toEqual([[['a', 7]], 0]);
});
