import { expect, test } from 'vitest';
import { htmlOfMarkdown } from './markdownHtml.ts';

test.each([
  [
    '## Plan\n\nAsk ~~Ann~~ **Tom**,\nor \\(x\\):\n\n| a |\n|---|\n| [b](https://a.test/) |',
    '<h2 data-tamb-drawn-markdown="">Plan</h2><p>Ask <s>Ann</s> <strong>Tom</strong>,<br>or \\(x\\):</p>' +
      '<table><thead><tr><th>a</th></tr></thead><tbody><tr><td><a href="https://a.test/">b</a></td></tr></tbody></table>',
  ],
  [
    'See [it](orvobot://app/v1/thread?id=3), Tom[^n].\n\n- [x] a\n\n[^n]: A *boy*',
    '<p data-tamb-drawn-markdown="">See it, Tom<sup>1</sup>.</p><ul><li><p>[x] a</p></li></ul>' +
      '<ol><li><p>A <em>boy</em></p></li></ol>',
  ],
])('a word processor gets %j as it is shown', (markdown, html) => {
  expect(htmlOfMarkdown(markdown)).toBe(html);
});
