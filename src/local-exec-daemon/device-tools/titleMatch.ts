import { foldText } from '../../foundation/searchWords.ts';

function normalized(title: string): string {
  const bare = foldText(title).replace(/[^\p{L}\p{N}]/gu, '');
  return bare || title.trim().toLowerCase();
}

const codePointsOf = (title: string) => Array.from(normalized(title));

const allowedEdits = (length: number) => (length < 5 ? 0 : length < 9 ? 1 : 2);

/** Optimal string alignment: a swap of two neighbours is one edit. */
function edits(one: readonly string[], other: readonly string[]): number {
  let beforeLast: number[] = [];
  let last = Array.from({ length: other.length + 1 }, (_, index) => index);
  const cost = (row: number[], index: number) => row[index] ?? Infinity;
  for (const [i, character] of one.entries()) {
    const row = [i + 1];
    for (const [j, counterpart] of other.entries()) {
      const isSwap = character === other[j - 1] && counterpart === one[i - 1];
      const replaced = cost(last, j) + (character === counterpart ? 0 : 1);
      const swapped = isSwap ? cost(beforeLast, j - 1) + 1 : Infinity;
      row.push(Math.min(cost(last, j + 1) + 1, cost(row, j) + 1, replaced, swapped));
    }
    [beforeLast, last] = [last, row];
  }
  return cost(last, other.length);
}

const isSame = (one: string, other: string): boolean => normalized(one) === normalized(other);

function isClose(one: string, other: string): boolean {
  const [a, b] = [codePointsOf(one), codePointsOf(other)];
  const allowed = allowedEdits(Math.min(a.length, b.length));
  return Math.abs(a.length - b.length) <= allowed && edits(a, b) <= allowed;
}

function similarity(one: string, other: string): number {
  const [a, b] = [codePointsOf(one), codePointsOf(other)];
  return 1 - edits(a, b) / Math.max(a.length, b.length, 1);
}

type Match<T> =
  { kind: 'match'; found: T } | { kind: 'ambiguous' | 'typo'; candidates: T[] } | { kind: 'none' };

function match<T>(name: string, candidates: readonly T[], titleOf: (candidate: T) => string): Match<T> {
  const same = candidates.filter((candidate) => isSame(titleOf(candidate), name));
  if (same.length > 1) return { kind: 'ambiguous', candidates: same };
  if (same[0] !== undefined) return { kind: 'match', found: same[0] };
  const close = candidates.filter((candidate) => isClose(titleOf(candidate), name));
  return close.length > 0 ? { kind: 'typo', candidates: close } : { kind: 'none' };
}

/** Compares titles as a person would: without case, accents and punctuation, and with room for a typo. */
export const TitleMatch = { match, isSame, isClose, similarity };
