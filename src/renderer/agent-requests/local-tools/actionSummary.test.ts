import { expect, test } from 'vitest';
import { localToolActionSummary } from './actionSummary.ts';

test('a summary names the hidden characters of a path, and not those of its own translation', () => {
  const say = (_: unknown, { target }: Record<string, unknown> = {}) => `كتابة \u2068${String(target)}\u2069`;
  const ask = { action: 'write-file', target: 'notes\u202Etxt', description: '' } as const;
  expect(localToolActionSummary(say, ask)).toBe('كتابة \u2068notes⟨U+202E⟩txt\u2069');
});
