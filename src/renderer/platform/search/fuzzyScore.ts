export interface FuzzyOptions {
  /** How far a match may spread, as a multiple of the query's length. */
  maxSpanRatio?: number;
  /** A match may only begin where a word does. */
  requireWordStart?: boolean;
}

const defaultSpanRatio = 6;

/** A single letter is found everywhere, so only its first occurrence counts. */
const manyStartsFrom = 2;
const mostStarts = 16;

/**
 * Ranks a text against a typed query, whose characters have to appear in order. Higher is better; null is no
 * match. The caller has put the query in lower case.
 */
export function fuzzyScore(text: string, lowerQuery: string, options: FuzzyOptions = {}): number | null {
  const { maxSpanRatio, requireWordStart = false } = options;
  if (lowerQuery === '') return 0;
  const lowerText = text.toLowerCase();
  // Positions in both texts have to agree, but some letters get longer in lower case.
  const shown = lowerText.length === text.length ? text : lowerText;
  let attempts = lowerQuery.length < manyStartsFrom ? 1 : mostStarts;
  let best: number | null = null;

  for (let start = lowerText.indexOf(lowerQuery[0]!); start >= 0 && attempts > 0; ) {
    if (!requireWordStart || startsWord(shown, start)) {
      attempts--;
      const score = fuzzyScoreFrom(shown, lowerText, lowerQuery, start, maxSpanRatio);
      if (score === 'exhausted') break;
      if (score !== 'too-wide' && (best === null || score > best)) best = score;
    }
    start = lowerText.indexOf(lowerQuery[0]!, start + 1);
  }
  return best;
}

/** "exhausted": no later start can match either. "too-wide": a later one still may. */
export type SpanScore = number | 'exhausted' | 'too-wide';

/** The score of the match that begins at or after `start`. */
export function fuzzyScoreFrom(
  text: string,
  lowerText: string,
  lowerQuery: string,
  start: number,
  maxSpanRatio: number = defaultSpanRatio,
): SpanScore {
  const end = Math.min(lowerText.length, start + lowerQuery.length * maxSpanRatio);
  let score = 0;
  let matched = 0;
  let last = -2;
  for (let at = start; at < end && matched < lowerQuery.length; at++) {
    if (lowerText[at] !== lowerQuery[matched]) continue;
    score += 1 + (startsWord(text, at) ? 4 : 0) + (last === at - 1 ? 3 : 0);
    last = at;
    matched++;
  }
  if (matched < lowerQuery.length) return end >= lowerText.length ? 'exhausted' : 'too-wide';
  return score - start * 0.1 - text.length * 0.02;
}

/** After a separator, or at the hump of a name such as "fileName". */
const startsWord = (text: string, at: number): boolean =>
  at === 0 || /^(?:[ \-_/.].|[a-z][A-Z])$/su.test(text.slice(at - 1, at + 1));
