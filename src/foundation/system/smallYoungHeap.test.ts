import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { SMALL_YOUNG_HEAP } from './smallYoungHeap.ts';

const youngHeapAfter = (first: string, ...switches: string[]) =>
  Number(
    execFileSync(process.execPath, [
      ...switches,
      '-p',
      `const { getHeapSpaceStatistics, setFlagsFromString } = require('node:v8');
       ${first};
       for (let round = 0; round < 20; round++) Array.from({ length: 100_000 }, (_, index) => ({ index }));
       getHeapSpaceStatistics().find(({ space_name }) => space_name === 'new_space').space_size`,
    ]),
  );

test('the young heap is smaller with either the start flag or the runtime flag', () => {
  const usual = youngHeapAfter('');
  const { atStart, whileRunning } = SMALL_YOUNG_HEAP;
  expect(youngHeapAfter('', atStart) * 2).toBeLessThan(usual);
  expect(youngHeapAfter(`setFlagsFromString('${whileRunning}')`) * 2).toBeLessThan(usual);
});
