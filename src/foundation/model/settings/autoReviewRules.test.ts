import { expect, test } from 'vitest';
import {
  type AutoReviewRuleChange,
  applyAutoReviewRuleChange,
  autoReviewRuleChangeProblem,
} from './autoReviewRules.ts';

const full = Array.from({ length: 20 }, (_, index) => `r${index}`);

test.each<[AutoReviewRuleChange['kind'], string, string | undefined, string[], string | string[]]>([
  ['add', ' B ', undefined, ['b'], ['b', 'B']],
  ['add', '  ', undefined, [], 'empty'],
  ['add', 'x'.repeat(1001), undefined, [], 'too_long'],
  ['add', 'a', undefined, ['a'], 'duplicate'],
  ['add', 'a', undefined, full, 'full'],
  ['update', 'c', ' a', ['a', 'b'], ['c', 'b']],
  ['update', 'a', 'a', ['a'], 'unchanged'],
  ['update', 'b', 'a', ['a', 'b'], 'duplicate'],
  ['update', 'b', 'gone', ['a', 'b'], 'missing'],
  ['delete', 'a', undefined, ['a', 'b'], ['b']],
  ['replace', 'a', 'r1', full.slice(1), [...full.slice(1), 'a']],
  ['replace', 'a', 'r0', full, [...full.slice(1), 'a']],
  ['replace', 'a', 'gone', full, 'missing'],
])('applies the rule change "%s", case %#', (kind, text, replaces, list, expected) => {
  const rules = { isEnabled: true, allowInstructions: ['other'], blockInstructions: list };
  const change = { kind, text, replaces, effect: 'ask_first' } as const;
  const changed = applyAutoReviewRuleChange(rules, change);
  if (typeof expected !== 'string') expect(changed).toEqual({ ...rules, blockInstructions: expected });
  else expect([autoReviewRuleChangeProblem(rules, change), changed]).toEqual([expected, undefined]);
});
