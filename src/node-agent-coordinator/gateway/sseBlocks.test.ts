import { expect, test } from 'vitest';
import { SseBlockSplitter } from './sseBlocks.ts';

test('blocks come out the same, wherever the stream was cut', () => {
  const blocks = ['data: é', '', '\ndata: 😀', 'a\r\n\rb', 'last\n'];
  const bytes = Buffer.from(`${blocks.join('\n\n')}\n\nnot finished`);
  const cutAt = (...cuts: number[]) => {
    const seen: string[] = [];
    const splitter = new SseBlockSplitter((block) => seen.push(block));
    const ends = [...cuts, bytes.length];
    for (const [at, end] of ends.entries()) splitter.push(bytes.subarray(ends[at - 1] ?? 0, end));
    return seen;
  };
  const whole = cutAt();
  expect(whole.slice(0, 2)).toEqual(['data: é', '']);
  for (let first = 0; first <= bytes.length; first++)
    for (let second = first; second <= bytes.length; second++) expect(cutAt(first, second)).toEqual(whole);
});
