import { expect, test } from 'vitest';
import { widgetPreviewMatches } from './widgetPreviewMatches.ts';

const prompt = 'Which train?';
const answered = { kind: 'widget_answered', prompt, answer: 'The 9:40', answerAction: 'early' } as const;
const offered = { kind: 'widget_options', prompt, options: ['The 9:40', 'The 11:10'] } as const;
const optionActions = ['early', 'late'];

test.each<[Parameters<typeof widgetPreviewMatches>[0], unknown, boolean]>([
  [{ kind: 'widget_prompt', prompt }, null, true],
  [answered, 'early', true],
  [answered, ['late', 'The 9:40'], true],
  [answered, 'late', false],
  [{ ...offered, options: [...offered.options], optionActions }, 'by bus\nlate', true],
  [{ ...offered, options: [...offered.options], optionActions }, '', false],
  [{ ...offered, options: [...offered.options], optionActions: ['early'] }, 'early', false],
  [{ ...offered, options: [...offered.options] }, 'The 9:40', false],
])('the preview %j matches the answer %j: %s', (preview, value, isMatch) => {
  expect(widgetPreviewMatches(preview, value)).toBe(isMatch);
});
