import { expect, test } from 'vitest';
import { trimPrompt } from './trimPrompt.ts';

const link = {
  type: 'text',
  text: 'the menu',
  marks: [{ type: 'link', attrs: { href: 'https://a.test/tea' } }],
};
const comment = { type: 'canvasSelection', attrs: { label: 'Peas', note: 'two rows' } };
const richText = JSON.stringify({
  type: 'doc',
  content: [
    { type: 'paragraph', content: [link, { type: 'text', text: ' ' }, comment] },
    { type: 'paragraph' },
  ],
});

test.each([
  ['of an earlier version', 'the menu Peas\n', '[the menu](https://a.test/tea) “two rows” (Peas)'],
  ['that says more than its rich text', 'Set yourself up.\n', 'Set yourself up.'],
])('the Bot is told all that stands in a draft %s', (_, prompt, told) =>
  expect(trimPrompt({ prompt, richText }).prompt).toBe(told),
);
