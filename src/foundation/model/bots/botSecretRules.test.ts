import { expect, test } from 'vitest';
import { orvoBotSecretNameProblem, orvoBotSecretValueProblem } from './botSecretRules.ts';

test.each([
  ['PATHS', undefined],
  ['1A', 'format'],
  ['A\n', 'format'],
  ['a'.repeat(129), 'long'],
  ['PATH', 'reserved-name'],
  ['LD_PRELOAD', 'reserved-prefix'],
  ['MIVREN_SANDBOX', 'reserved-prefix'],
  ['MY_MIVREN_SANDBOX', 'reserved-sandbox'],
])('the problem of a secret name is “$1”, case %#', (name, kind) =>
  expect(orvoBotSecretNameProblem(name)?.kind).toBe(kind),
);

test('a secret’s minimum length counts characters, and its maximum counts bytes', () => {
  const values = ['', 'é'.repeat(7), 'a'.repeat(8), 'a'.repeat(4096), 'é'.repeat(2049)];
  expect(values.map(orvoBotSecretValueProblem)).toEqual(['empty', 'short', undefined, undefined, 'long']);
});
