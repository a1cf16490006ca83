import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { arePinned } from './runtimePins.ts';

const pin = (name: string, source: string) => ({
  name,
  sha256: createHash('sha256').update(source).digest('hex'),
});

test.each([
  ['the very build', [pin('d3', 'é')], true],
  ['one of several builds', [pin('d3', 'older'), pin('d3', 'é')], true],
  ['a library that nobody knows', [pin('d3', 'é'), pin('other', '')], true],
  ['another build', [pin('d3', 'e')], false],
  ['no build of it', [], false],
  ['one more library than was asked for', [pin('d3', 'é'), pin('three', '')], false],
])('a canvas that names %s is served: $2', async (_, pins, isServed) => {
  expect(await arePinned({ d3: 'é' }, pins)).toBe(isServed);
});
