import { expect, test } from 'vitest';
import { type PlacedRule, upsertAutoReviewRule } from './upsertRule.ts';

const full = Array.from({ length: 20 }, (_, index) => `r${index}`);
const allow = (text: string) => ({ text, effect: 'allow' as const });
const ask = (text: string) => ({ text, effect: 'ask_first' as const });
type Lists = [allowed: string[], asked: string[]];

test.each<[string, Lists, PlacedRule, PlacedRule | null, Lists | string]>([
  ['a new rule is added at the end', [['a'], ['b']], allow('b'), null, [['a', 'b'], ['b']]],
  ['a rule that is there is refused', [['a'], []], allow(' a '), null, 'duplicate'],
  ['a full list refuses a new rule', [full, []], allow('new'), null, 'full'],
  [
    'an edited rule keeps its place, in a full list too',
    [full, []],
    allow('new'),
    allow('r0'),
    [['new', ...full.slice(1)], []],
  ],
  ['an unchanged rule can be saved', [['a'], []], allow('a'), allow('a'), [['a'], []]],
  ['a moved rule comes last in its list', [['a', 'b'], ['c']], ask('a!'), allow('a'), [['b'], ['c', 'a!']]],
  ['a rule can move out of a full list', [full, []], ask('r0'), allow('r0'), [full.slice(1), ['r0']]],
  ['no rule can move into a full list', [['a'], full], ask('a'), allow('a'), 'full'],
  ['an edited rule that is gone changes no other', [['b'], []], ask('a'), allow('a'), 'missing'],
])('%s', (_, [allowInstructions, blockInstructions], rule, editing, expected) => {
  const changed = upsertAutoReviewRule({ allowInstructions, blockInstructions }, rule, editing);
  expect(
    typeof changed === 'string' ? changed : [changed.allowInstructions, changed.blockInstructions],
  ).toEqual(expected);
});
