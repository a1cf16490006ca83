import { expect, test } from 'vitest';
import { TranscriptTableCard } from '../../entry-views/body/TranscriptTableCard.tsx';
import { mountProse } from '../testing/mountProse.tsx';
import { withoutRenderer } from '../testing/withoutRenderer.ts';

const written = `| | Sea view | Per night<br>in euros |
| --- | --- | ---: |
| Harbour room | **yes** | 84 |
| Cabin | from the [bed](https://a.test) | 1,096 |
| Total | | 1,180 |`;

test('a table has its cells before the renderer is there, and keeps them', async () => {
  const load = await withoutRenderer();
  const { container } = await mountProse(<TranscriptTableCard text={written} isStreaming={false} />);
  const cells = () =>
    [...container.querySelectorAll<HTMLElement>('th, td')].map(({ tagName, dataset, textContent }) => [
      tagName,
      Object.entries(dataset),
      textContent,
    ]);
  const early = cells();
  expect(early).toHaveLength(12);
  expect(container.querySelector('strong')).toBeNull();
  await load();
  await expect.poll(() => container.querySelector('strong')?.textContent).toBe('yes');
  expect(cells()).toEqual(early);
});
