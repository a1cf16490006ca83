import { expect, test } from 'vitest';
import { createCell } from './cell.ts';
import { batch, flushScheduler } from './flushScheduler.ts';

test('setting an equal value publishes nothing', () => {
  const cell = createCell({ rows: [{ id: 1 }] });
  const first = cell.get();
  let told = 0;
  cell.subscribe(() => told++);

  cell.set({ rows: [{ id: 1 }] });
  batch(() => {
    cell.set({ rows: [] });
    cell.set({ rows: [{ id: 1 }] });
  });
  expect(told).toBe(0);
  expect(cell.get()).toBe(first);
  expect(cell.version).toBe(0);
});

test('many changes make one flush, in which every store has its new value', () => {
  const width = createCell(1);
  const height = createCell(1);
  const area = createCell(1);
  for (const side of [width, height]) side.subscribe(() => area.set(width.get() * height.get()));
  const seen: unknown[] = [];
  width.subscribe(() => seen.push(`width ${width.get()}`));
  area.subscribeCommits(() =>
    seen.push({ area: area.get(), isLate: flushScheduler.activeFlush?.transitionOnly }),
  );

  batch(() => {
    for (const length of [2, 3, 4]) for (const side of [width, height]) side.set(length);
  });
  expect(seen).toEqual(['width 4', { area: 16, isLate: false }]);

  width.set(5, 'transition');
  expect(seen.slice(2)).toEqual(['width 5', { area: 20, isLate: true }]);
});

test('observation begins with the first subscriber and ends with the last', () => {
  const steps: string[] = [];
  const cell = createCell(0, {
    onObserved() {
      steps.push('begins');
      return () => steps.push('ends');
    },
  });
  const stops = [cell.subscribe(() => {}), cell.subscribeCommits(() => {})];
  for (const stop of [...stops, ...stops]) stop();
  const stop = cell.subscribe(() => {});
  expect(steps).toEqual(['begins', 'ends', 'begins']);

  // Its owner is gone, so no subscriber, old or new, keeps anything running.
  cell.endObservation();
  stop();
  cell.subscribe(() => {});
  expect(steps.slice(3)).toEqual(['ends']);
});
