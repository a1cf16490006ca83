import { expect, test } from 'vitest';
import { type PlacedRule, upsertAutoReviewRule } from './upsertRule.ts';

const full = Array.from({ length: 20 }, (_, index) => `r${index}`);
const allow = (text: string) => ({ text, effect: 'allow' as const });
const ask = (text: string) => ({ text, effect: 'ask_first' as const });
type Lists = [allowed: string[], asked: string[]];

test.each<[string, Lists, PlacedRule, PlacedRule | null, Lists | string]>([
  ['adds at the end', [['a'], ['b']], allow('b'), null, [['a', 'b'], ['b']]],
  ['refuses a rule that is there', [['a'], []], allow(' a '), null, 'duplicate'],
  ['refuses more than fit', [full, []], allow('new'), null, 'full'],
  [
    'keeps the place of an edited one, in a full list too',
    [full, []],
    allow('new'),
    allow('r0'),
    [['new', ...full.slice(1)], []],
  ],
  ['takes an unchanged one', [['a'], []], allow('a'), allow('a'), [['a'], []]],
  ['moves to the end of the other list', [['a', 'b'], ['c']], ask('a!'), allow('a'), [['b'], ['c', 'a!']]],
  ['moves out of a full list', [full, []], ask('r0'), allow('r0'), [full.slice(1), ['r0']]],
  ['moves nothing into a full list', [['a'], full], ask('a'), allow('a'), 'full'],
  ['touches no other rule once the edited one is gone', [['b'], []], ask('a'), allow('a'), 'missing'],
])('%s', (_, [allowInstructions, blockInstructions], rule, editing, expected) => {
  const changed = upsertAutoReviewRule({ allowInstructions, blockInstructions }, rule, editing);
  expect(
    typeof changed === 'string' ? changed : [changed.allowInstructions, changed.blockInstructions],
  ).toEqual(expected);
});
