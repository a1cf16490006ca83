import { expect, test } from 'vitest';
import { fontStyleToCss } from '../fontStyle.ts';
import { plainLines, textOfLine } from '../plainTokenizer.ts';
import { highlightsCodeTokenizer as tokenizer, highlightsColorsAny } from './highlightsTokenizer.ts';
import { lexNextSlice, type SliceLexing } from './sliceLexer.ts';
import { TokenLruCache } from './tokenCache.ts';

test.each([
  ['toml', '[tool.poetry]\nkey = []', 'keyword:tool keyword:poetry'],
  ['sh', 'git add --all \\\n  -v a.txt | wc', 'function:git string:add string:\\ string:a.txt function:wc'],
  ['py', 'x = rb"a"', 'keyword:rb string:"a"'],
  ['html', '<!DOCTYPE html "x">', 'keyword:<!DOCTYPE parameter:html string:"x" keyword:>'],
  ['tla+', 'Spec == [][Next]_v (* a\nb *) /\\ "s"', 'function:Spec comment:(* a comment:b *) string:"s"'],
  [
    'tla',
    'a ++ b == [S -> 1]\nf[x \\in S] == x',
    'parameter:a function:++ parameter:b keyword:-> number:1 function:f keyword:\\in',
  ],
  ['constructor', 'a', ''],
])('colours %s: %j', async (language, code, expected) => {
  await tokenizer.loadLanguage(language);
  const lines = tokenizer.tokenizeSync(code, language);
  const coloured = lines.flat().flatMap(({ color = '', content }) => {
    const slot = /syntax-(?!punctuation)([a-z]+)/.exec(color)?.[1];
    const isFlag = slot === 'parameter' && content.trim().startsWith('-');
    return slot && !isFlag ? `${slot}:${content.trim()}` : [];
  });
  expect(coloured.join(' ')).toBe(expected);
  expect(lines.map(textOfLine).join('\n')).toBe(code);
  expect(highlightsColorsAny(code, language)).toBe(expected !== '');
});

test('the cache keeps an oversized entry until the next, and drops what was not read', () => {
  const cache = new TokenLruCache(2);
  const held = () => ['huge', 'a', 'b', 'c'].filter((key) => cache.peek(key));
  cache.set('huge', [], 600_000);
  expect(held()).toEqual(['huge']);
  cache.set('a', [], 1);
  expect(held()).toEqual(['a']);
  cache.set('b', [], 1);
  cache.get('a');
  cache.set('c', [], 1);
  expect(held()).toEqual(['a', 'c']);
});

test('slices hold whole lines, and an endless line never reaches the lexer', () => {
  const slices: [number, boolean][] = [];
  const lexing: SliceLexing = {
    sourceLines: [150_000, 49_999, 200_001, 150_000, 150_000].map((length) => 'x'.repeat(length)),
    lines: [],
    lexer: { lex: (slice, reachesEnd) => (slices.push([slice.length, reachesEnd]), [...plainLines(slice)]) },
  };
  while (lexing.lines.length < 5) lexNextSlice(lexing);
  expect(slices).toEqual([
    [200_000, false],
    [150_000, false],
    [150_000, true],
  ]);
});

test('font bits combine', () => {
  expect(fontStyleToCss(13)).toEqual({ fontStyle: 'italic', textDecoration: 'underline line-through' });
});
