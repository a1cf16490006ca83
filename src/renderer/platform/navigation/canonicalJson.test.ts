import { expect, test } from 'vitest';
import { canonicalJson } from './canonicalJson.ts';

const shared = { z: 0 };
const circular: unknown[] = [];
circular.push({ circular });

test.each<[unknown, string | undefined]>([
  [{ b: 1, a: [1, null], gone: undefined }, '{"a":[1,null],"b":1}'],
  // oxlint-disable-next-line no-sparse-arrays -- the gap is what this row tries
  [[1, , undefined], '[1,null,null]'],
  [[-0, 1e21, 1e-7, 0.000001], '[0,1e+21,1e-7,0.000001]'],
  ['\u0007\n"\\\ud800é', String.raw`"\u0007\n\"\\\ud800é"`],
  [{ é: 1, Z: 2, a: 3 }, '{"Z":2,"a":3,"é":1}'],
  [[shared, { shared }], '[{"z":0},{"shared":{"z":0}}]'],
  [JSON.parse('{"__proto__":{"x":1}}'), '{"__proto__":{"x":1}}'],
  [undefined, undefined],
  [{ deep: [Number.NaN] }, undefined],
  [{ at: new Date() }, undefined],
  [{ [Symbol('s')]: 1 }, undefined],
  [{ run() {} }, undefined],
  [circular, undefined],
])('value %# is written the same way each time, or not at all', (value, text) => {
  const canonical = canonicalJson(value);
  expect(canonical?.text).toBe(text);
  if (canonical) expect(canonicalJson(canonical.value)).toEqual(canonical);
});
