import { expect, test } from 'vitest';
import { diffRuleText } from './ruleTextDiff.ts';

/** Brackets stand around what was added. */
const cases = [
  ['Allow reads of docs', 'Allow reads and writes of docs', 'Allow reads [and writes] of docs'],
  ['Allow reads', 'Allow reads', 'Allow reads'],
  ['', ' Ask first, always. ', ' [Ask first, always]. '],
  ['Allow docs', 'Allow Docs', 'Allow [Docs]'],
  ['Read mail send mail', 'Read, mail', 'Read, mail'],
  ['Use 1.2', 'Use 1.2.3 of a.b.c.', 'Use [1.2.3 of a.b.c].'],
  ['b a', 'a b c', 'a [b c]'],
  ['Allow', '', ''],
];

test.each(cases)('marks what is new from "%s" to "%s"', (before, after, want) => {
  const segments = diffRuleText({ before: before!, after: after! });
  expect(segments.map(({ text, isInserted }) => (isInserted ? `[${text}]` : text)).join('')).toBe(want);
});
