import { type TextVersions, wordsOf } from '../../text-changes/mergeTexts.ts';

/** A word alone tells little: any long text has most of those that people use. */
function wordPairsIn(text: string): Set<string> {
  const words = text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  return new Set(words.map((word, index) => `${words[index - 1]} ${word}`));
}

/**
 * Somebody who writes the whole text anew may have read it before the last changes, which are then missing though
 * nobody has taken them back. Finds the text that they read: the one in `lately` that differs least. `lately` begins
 * with the oldest. A text that equals an earlier one is meant to bring it back.
 */
export function findReadText(lately: readonly string[], theirs: string): string {
  const pairs = wordPairsIn(theirs);
  const distances = lately.map((source) => wordPairsIn(source).symmetricDifference(pairs).size);
  const isPutBack = lately.some((source) => withoutBlanks(source) === withoutBlanks(theirs));
  return lately.at(isPutBack ? -1 : distances.lastIndexOf(Math.min(...distances)))!;
}

/**
 * Of `known` and the texts that were sent after it, the last one whose changes `theirs` has too. Some changes, such as
 * bold type, touch no word, so nobody knows whether they arrived. To assume that they did would take them back.
 */
export function findArrived(known: string, sent: readonly string[], theirs: string): string {
  if (sent.length === 0) return known;
  const [before, after] = [wordPairsIn(known), wordPairsIn(theirs)];
  const all = [known, ...sent];
  const arrived = all.findLast((text) => {
    const pairs = wordPairsIn(text);
    return pairs.difference(before).isSubsetOf(after) && before.difference(pairs).isDisjointFrom(after);
  });
  const pairs = wordPairsIn(arrived!);
  return all.find((text) => wordPairsIn(text).symmetricDifference(pairs).size === 0)!;
}

/** Where a sentence is taken out, the blank before it may stay. */
const withoutBlanks = (text: string) => text.replace(/\s+/g, '');

/** Whether they have read what I added to `base`, and changed that alone. */
export function isRewording({ base, mine, theirs }: TextVersions): boolean {
  const added = wordPairsIn(mine).difference(wordPairsIn(base));
  if (added.isDisjointFrom(wordPairsIn(theirs))) return false;
  const words = [base, mine, theirs].map(wordsOf);
  return [words, words.map((all) => all.toReversed())].every(
    ([before = [], own = [], other = []]) => sharedStart(own, before) <= sharedStart(own, other),
  );
}

function sharedStart(one: readonly string[], other: readonly string[]): number {
  const length = one.findIndex((word, index) => word !== other[index]);
  return length === -1 ? one.length : length;
}
