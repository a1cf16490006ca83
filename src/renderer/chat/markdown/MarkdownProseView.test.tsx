import { expect, test } from 'vitest';
import { MarkdownProseView } from './MarkdownProseView.tsx';
import { mountProse } from './testing/mountProse.tsx';
import { withoutRenderer } from './testing/withoutRenderer.ts';

test('until the renderer has loaded, a message shows its text without Markdown syntax', async () => {
  const load = await withoutRenderer();
  const { container } = await mountProse(
    <MarkdownProseView content={'A **good** [walk](https://a.test)\n\n- to `Rye`\n- and back'} />,
  );
  const paragraphs = () => [...container.querySelectorAll('p')].map((p) => p.textContent);
  expect(paragraphs()).toEqual(['A good walk', 'to Rye\nand back']);
  await load();
  await expect.poll(() => container.querySelector('strong')?.textContent).toBe('good');
});
