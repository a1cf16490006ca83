import { expect, test } from 'vitest';
import { planStagedUploads } from './stagingPlan.ts';

const mib = 1024 * 1024;
const files = (count: number, name: string, sizeBytes: number) =>
  Array.from({ length: count }, () => ({ name, sizeBytes }));
const plan = (
  staged: ReturnType<typeof files>,
  candidates: ReturnType<typeof files>,
  storeUploads = true,
) => {
  const { accepted, ...refused } = planStagedUploads({ candidates, staged, storeUploads });
  return { accepted: accepted.map(({ name }) => name), ...refused };
};

test('a message with the maximum number of files refuses more, whatever their size', () => {
  const full = files(10, 'a.png', 1);
  expect(plan(full, files(2, 'b.mp4', 200 * mib))).toEqual({
    accepted: [],
    overCount: 2,
    overTurnMediaBudget: 0,
  });
});

test('media may weigh exactly the budget, and a refused file leaves room for smaller ones', () => {
  const staged = files(1, 'a.mov', 150 * mib);
  const candidates = [
    ...files(1, 'over.png', 50 * mib + 1),
    ...files(1, 'b.MP4', 50 * mib + 1),
    ...files(1, 'c.png', 50 * mib),
    ...files(1, 'd.png', 1),
    ...files(1, 'e.pdf', 40 * mib),
  ];
  // The first is too large for any message. Staging reports that, so it counts as nothing here.
  expect(plan(staged, candidates)).toEqual({
    accepted: ['over.png', 'c.png', 'e.pdf'],
    overCount: 0,
    overTurnMediaBudget: 2,
  });
  expect(plan(staged, candidates.slice(-1), false).accepted).toEqual(['e.pdf']);
});
