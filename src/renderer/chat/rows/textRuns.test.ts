import { expect, test } from 'vitest';
import { canvasLinkOf } from '../../../foundation/model/links/canvasLinks.ts';
import { reply } from './testing/sampleEntries.ts';
import { contentRunsOf } from './textRuns.ts';

const link = `[Beds](${canvasLinkOf(`store-${'a'.repeat(24)}`, 'beds')})`;

test.each([
  [`Look:\n\n${link}\n\nMore?`, ['prose: Look:', `page: ${link}`, 'prose: More?']],
  [`| a |\n| - |\n\n${link}`, ['table: | a |\n| - |', `page: ${link}`]],
  [`Here is ${link}`, undefined],
  [`- ${link}\n\n- two`, undefined],
  [`\`\`\`\n\n${link}\n\n\`\`\``, undefined],
  [`[Town](https://town.example.test/canvas/a/b)`, undefined],
])('a page shows where its link is a paragraph: %j', (text, runs) => {
  expect(contentRunsOf(reply('r', {}, text))?.map((run) => `${run.kind}: ${run.text}`)).toEqual(runs);
});

test('while the text grows, a page shows as soon as the paragraph of its link has ended', () => {
  const kindsOf = (text: string) =>
    contentRunsOf(reply('r', { streaming: true }, text))?.map(({ kind }) => kind);
  expect(kindsOf(`Look:\n\n${link}`)).toBeUndefined();
  expect(kindsOf(`Look:\n\n${link}\n\nM`)).toEqual(['prose', 'page', 'prose']);
});
