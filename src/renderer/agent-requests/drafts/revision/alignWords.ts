export interface Token {
  text: string;
  isWord: boolean;
}

/** Scripts without spaces count each character as a word. */
const TOKEN =
  /(?<word>[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]|[[\p{L}\p{M}\p{N}'’]--[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]]+)|\s+|./gsv;

export const tokensOf = (body: string): Token[] =>
  Array.from(body.matchAll(TOKEN), ({ 0: text, groups }) => ({ text, isWord: groups?.word !== undefined }));

export const wordsOf = (tokens: readonly Token[]): string[] =>
  tokens.filter(({ isWord }) => isWord).map(({ text }) => text);

type Pair = readonly [number, number];

export interface Alignment {
  head: Token[];
  tail: Token[];
  /** The texts between head and tail, and the positions of the matched words in them. */
  before: Token[];
  after: Token[];
  anchors: Pair[];
  keptWords: number;
}

const CELL_LIMIT = 1_000_000;
const MATCH_BONUS = 64;

export function equalEndsOf(baseline: readonly Token[], revised: readonly Token[]) {
  const shorter = Math.min(baseline.length, revised.length);
  let leading = 0;
  while (leading < shorter && baseline[leading]?.text === revised[leading]?.text) leading++;
  let trailing = 0;
  while (leading + trailing < shorter && baseline.at(-1 - trailing)?.text === revised.at(-1 - trailing)?.text)
    trailing++;
  return { leading, trailing };
}

/** Null when the middles are too long to compare. */
export function alignTokens(baseline: readonly Token[], revised: readonly Token[]): Alignment | null {
  const { leading, trailing } = equalEndsOf(baseline, revised);
  const before = baseline.slice(leading, baseline.length - trailing);
  const after = revised.slice(leading, revised.length - trailing);
  const pairs = alignWords(wordsOf(before), wordsOf(after));
  if (!pairs) return null;

  const placesOf = (tokens: Token[]) => tokens.flatMap(({ isWord }, place) => (isWord ? [place] : []));
  const [placesBefore, placesAfter] = [placesOf(before), placesOf(after)];
  const anchors = pairs.map(([i, j]): Pair => [placesBefore[i]!, placesAfter[j]!]);
  const [head, tail] = [revised.slice(0, leading), revised.slice(revised.length - trailing)];
  return {
    head,
    tail,
    before,
    after,
    anchors,
    keptWords: wordsOf(head).length + anchors.length + wordsOf(tail).length,
  };
}

/** A match earns the bonus less its distance from the diagonal, so one far from its old place loses to skipping. */
function alignWords(a: readonly string[], b: readonly string[]): Pair[] | null {
  const width = b.length + 1;
  if ((a.length + 1) * width > CELL_LIMIT) return null;
  const table = new Uint32Array((a.length + 1) * width);
  const score = (i: number, j: number) => table[i * width + j]!;
  const matched = (i: number, j: number) =>
    a[i] === b[j] ? score(i + 1, j + 1) + MATCH_BONUS - Math.abs(i - j) : -1;
  for (let i = a.length - 1; i >= 0; i--)
    for (let j = b.length - 1; j >= 0; j--)
      table[i * width + j] = Math.max(score(i + 1, j), score(i, j + 1), matched(i, j));

  const pairs: Pair[] = [];
  for (let i = 0, j = 0; i < a.length && j < b.length; ) {
    if (score(i, j) === matched(i, j)) pairs.push([i++, j++]);
    else if (score(i + 1, j) >= score(i, j + 1)) i++;
    else j++;
  }
  return pairs;
}
