import { expect, test, vi } from 'vitest';
import { createShellCovers } from './shellCovers.ts';

test('a region is covered until its last cover has gone, and listeners hear of real changes only', () => {
  const covers = createShellCovers();
  const listener = vi.fn();
  covers.subscribe(listener);
  const uncover = covers.cover({ surface: 'dialog', regions: new Set(['sidebar']) });
  const uncoverSecond = covers.cover({ surface: 'alert', regions: new Set(['sidebar']) });
  expect(covers.coveringSurfaces('sidebar')).toEqual(['dialog', 'alert']);
  uncover();
  uncover();
  expect([[...covers.covered()], listener.mock.calls.length]).toEqual([['sidebar'], 1]);
  uncoverSecond();
  expect([[...covers.covered()], listener.mock.calls.length]).toEqual([[], 2]);
});

test('callers waiting for a covered region resume in order once it is interactive again', async () => {
  const covers = createShellCovers();
  const resumed: string[] = [];
  const wait = (name: string) => covers.whenInteractive('sidebar').then(() => resumed.push(name));
  await wait('never hidden');
  covers.settle('sidebar', true);
  const both = [wait('first'), wait('second')];
  await Promise.resolve();
  expect(resumed).toEqual(['never hidden']);
  covers.settle('sidebar', false);
  await Promise.all(both);
  expect(resumed).toEqual(['never hidden', 'first', 'second']);
});
