import { expect, test, vi } from 'vitest';
import { typeset } from './math/typesetter.ts';
import { WEIGHT_PER_TASK } from './pieces/pieceLimits.ts';
import { createRenderCache } from './renderCache.ts';
import { elementsWithin, type PiecedText, piecedTextOf } from './piecedText.tsx';

test('an update draws only the end of a text, also within a long list, and cuts it as a fresh read does', () => {
  const references = '[It][1][^n]\n\n[1]: https://a.test\n[^n]: Hi\n';
  const content = `\`\`\`npm i\`\`\` first\n\n${references}\n${'1. item\n\n   more\n'.repeat(12)}\n${'Words here.\n\n```\na\n\n```\n- b\n'.repeat(8)}`;
  const cutsOf = ({ pieces }: PiecedText) => pieces.map(({ piece }) => piece);
  let text: PiecedText | undefined;
  for (let length = 1; length <= content.length; length++) {
    text = piecedTextOf(content.slice(0, length), 'prose', true, text);
    const toDraw = [...text.pieces, ...text.notes]
      .filter(({ blocks }) => !blocks)
      .map(({ piece }) => piece.text);
    expect(toDraw.join('').length).toBeLessThan(40);
    expect(cutsOf(text)).toEqual(cutsOf(piecedTextOf(text.content, 'prose', true)));
    elementsWithin(text, Infinity);
  }
});

/** Each both far beyond the limits and just within them, where the parser has to take it. */
const hostile: Record<string, (count: number) => string> = {
  blanks: (count) => `# a${' '.repeat(count * 2)}b`,
  quotes: (count) => `${'> '.repeat(count)}a`,
  lists: (count) => `${'- '.repeat(count)}a`,
  stairs: (count) =>
    Array.from({ length: Math.min(count, 400) }, (_, depth) => `${'  '.repeat(depth)}- a`).join('\n'),
  emphasis: (count) => `${'*a '.repeat(count)}${'b* '.repeat(count)}`,
  unmatched: (count) => 'a_ *b '.repeat(count),
  stars: (count) => `${'*'.repeat(count)}a${'*'.repeat(count)}`,
  brackets: (count) => `${'['.repeat(count)}a${']'.repeat(count)}`,
  destinations: (count) => `[a](${'b'.repeat(30)}`.repeat(count),
  formulas: (count) => `\\(${'a '.repeat(8)}`.repeat(count * 2),
  comments: (count) => `<!-- ${'a '.repeat(7)}`.repeat(count * 2),
  tags: (count) => `${'<b>'.repeat(count)}a${'</b>'.repeat(count)}`,
  addresses: (count) => `${'a.'.repeat(count * 20)}@`,
  trails: (count) => `www.a.b/${')'.repeat(count * 40)}a`,
  references: (count) => '&a'.repeat(count * 20),
  table: (count) => `|a|b|c|d|\n|-|-|-|-|\n${'|1|2|3|4|\n'.repeat(count)}`,
  'padded table': (count) => `${'|a'.repeat(count)}\n${'|-'.repeat(count)}\n${'a\n'.repeat(count)}`,
  paragraphs: (count) => 'a\n\n'.repeat(count * 10),
  'lazy lines': (count) => `${'> '.repeat(16)}a\n${'b\n'.repeat(count)}`,
  'false fence': (count) => ` \`\`\`\n\`\`\`\n${'[*a '.repeat(count)}`,
};

test.each(Object.entries(hostile))('endless %s don’t make the parser run away', (_, make) => {
  for (const count of [30, 180, 700, 50_000])
    for (const isStreaming of [false, true]) {
      const content = count < 1000 ? Array(20).fill(make(count)).join('\n\n') : make(count);
      // Not a measure of speed: without the limits these take many times as long.
      const before = process.cpuUsage();
      const { elements } = elementsWithin(piecedTextOf(content, 'prose', isStreaming), WEIGHT_PER_TASK);
      expect(process.cpuUsage(before).user / 1000, `${count} ${isStreaming}`).toBeLessThan(5000);
      if (!isStreaming) expect(elements).not.toEqual([]);
    }
});

test.each([
  String.raw`\def\a{xxxxxxxx}\def\b{\a\a\a\a}\b`,
  String.raw`\begin{alignat}{999999999}a\end{alignat}`,
  `${'\\sqrt{'.repeat(200)}a${'}'.repeat(200)}`,
  String.raw`\frac{1}`,
])('a broken or unbounded formula is shown as its source: %#', async (source) => {
  // A task that has typeset enough leaves the rest to the next.
  await vi.waitFor(() => expect(typeset(source, true).kind).toBe('refused'));
});

test('a formula may have columns', async () => {
  const source = String.raw`\begin{alignat}{2} a &= b \end{alignat}`;
  await vi.waitFor(() => expect(typeset(source, true).kind).toBe('typeset'));
});

test('the cache forgets the least recently used, by count and by size', () => {
  const cache = createRenderCache<object>();
  const treeOf = (content: string, promotes = false) => cache.through(content, promotes, () => ({}));
  const [first, second] = [treeOf('a'), treeOf('a', true)];
  for (let count = 0; count < 198; count++) treeOf(String(count));
  treeOf('a');
  treeOf('one too many');
  expect(treeOf('a', true)).not.toBe(second);

  treeOf('x'.repeat(1_048_575));
  expect(treeOf('a')).toBe(first);
  treeOf('x'.repeat(1_048_574));
  expect(treeOf('a')).not.toBe(first);
});
