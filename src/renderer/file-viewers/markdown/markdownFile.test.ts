import { expect, test } from 'vitest';
import { createMarkdownParseCache, type ParsePort, type ParseReply } from './parseCache.ts';
import { parseMarkdownInChunks } from './parseInChunks.ts';

function openBench() {
  const workers: (ParsePort & { isRunning: boolean; say(reply: ParseReply): void })[] = [];
  const cache = createMarkdownParseCache(() => {
    const worker = {
      onmessage: null,
      onerror: null,
      isRunning: true,
      postMessage() {},
      terminate: () => void (worker.isRunning = false),
      say: (data: ParseReply) => worker.onmessage?.({ data } as MessageEvent<ParseReply>),
    } as (typeof workers)[number];
    workers.push(worker);
    return worker;
  });
  return { cache, workers, running: () => workers.map(({ isRunning }) => isRunning) };
}
const chunk: ParseReply = { kind: 'chunk', chunk: { type: 'root', children: [] } };

test('views of the same text share one parser run, which stops when the last view closes', () => {
  const { cache, workers, running } = openBench();
  const entry = cache.parse('a');
  const [one, other] = [entry.retain(), cache.parse('a').retain()];
  workers[0]?.say(chunk);
  one();
  expect([running(), entry.parse.get()]).toMatchObject([[true], { kind: 'parsing', chunks: [{}] }]);
  other();
  expect(running()).toEqual([false]);

  entry.retain();
  workers[0]?.say(chunk);
  workers[1]?.say({ kind: 'done' });
  expect([running(), entry.parse.get()]).toEqual([[false, false], { kind: 'parsed', chunks: [] }]);
});

test('parsing a text without a view stops when another one starts, and a failure is reported', () => {
  const { cache, workers, running } = openBench();
  cache.parse('a');
  const entry = cache.parse('b');
  expect(running()).toEqual([false, true]);
  workers[1]?.say({ kind: 'failed' });
  expect(entry.parse.get()).toEqual({ kind: 'failed' });
});

test('markdown parsed in chunks has the same links, notes and lists as in one piece', () => {
  const paragraphs = Array.from(
    { length: 400 },
    (_, index) => `Paragraph ${index} with a [link][one] and a note[^n].`,
  );
  const text = [
    ...paragraphs,
    '1. a',
    '2. b',
    '~~~js\n[one]: nowhere\n~~~',
    '[one]: https://example.com/',
    '[^n]: Said later.',
  ].join('\n\n');
  const chunks = [...parseMarkdownInChunks(text)];
  expect(chunks.length).toBeGreaterThan(3);
  const written = JSON.stringify(chunks);
  expect(written.match(/"href":"https:\/\/example.com\/"/g)).toHaveLength(400);
  expect(written).toContain('Said later.');
  expect(written.match(/"tagName":"ol"/g)).toHaveLength(2);
  expect(written.indexOf('Paragraph 9 ')).toBeLessThan(written.indexOf('Paragraph 10 '));
});
