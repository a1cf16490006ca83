import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { SMALL_YOUNG_HEAP } from './smallYoungHeap.ts';

const youngHeapAfter = (first: string) =>
  Number(
    execFileSync(process.execPath, [
      '-p',
      `const { getHeapSpaceStatistics, setFlagsFromString } = require('node:v8');
       ${first};
       for (let round = 0; round < 20; round++) Array.from({ length: 100_000 }, (_, index) => ({ index }));
       getHeapSpaceStatistics().find(({ space_name }) => space_name === 'new_space').space_size`,
    ]),
  );

test('a running engine still heeds the switch', () => {
  const small = youngHeapAfter(`setFlagsFromString('${SMALL_YOUNG_HEAP}')`);
  expect(small * 2).toBeLessThan(youngHeapAfter(''));
});
