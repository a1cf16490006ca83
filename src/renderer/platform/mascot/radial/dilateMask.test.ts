import { expect, test } from 'vitest';
import { dilateMask } from './dilateMask.ts';

test('a filled cell grows on all sides without wrapping around the edge of its grid', () => {
  const drawn = (grid: string) => Uint8Array.from(grid.replaceAll(/\s/g, ''), Number);
  const grown = dilateMask(drawn('0000010 0000000 0000000 0000000'), 7, 4);
  expect(grown).toEqual(drawn('0001111 0001111 0001111 0000000'));
});
