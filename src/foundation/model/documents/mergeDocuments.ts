import { restoreLineEnds, withLineFeeds } from '../../text-changes/lineEnds.ts';
import { linesOf, mergeTexts, type TextVersions, wordsOf } from '../../text-changes/mergeTexts.ts';

export interface MergedDocument {
  source: string;
  /** Whether both had written in the same place, where both versions now stand one after the other. */
  hasDoubled: boolean;
}

/** Their line breaks hold them together, or set them apart, as it is. */
const STRUCTURED = /^(?:\s|[-*+>|#]|\d+[.)]\s|`{3}|~{3}|$)/;

/** Whether, of two pieces that were added in the same place, only the other goes on with the list or table there. */
const standsOutside = (added: string, other: string) =>
  (added.startsWith('\n') && !other.startsWith('\n')) || (other.endsWith('\n\n') && !added.endsWith('\n\n'));

/** Two people, or one and a Bot, have changed a document at the same time: nothing that either wrote is lost. */
export function mergeDocuments(versions: TextVersions): MergedDocument {
  const { base, mine, theirs } = versions;
  if (theirs === base) return { source: mine, hasDoubled: false };
  if (mine === base) return { source: theirs, hasDoubled: false };
  if (!`${base}${mine}${theirs}`.includes('\r')) return mergeLines(versions);
  // Who writes the whole text anew may end its lines in another way, which is no change of them.
  const merged = mergeLines({
    base: withLineFeeds(base),
    mine: withLineFeeds(mine),
    theirs: withLineFeeds(theirs),
  });
  return { ...merged, source: restoreLineEnds(merged.source, theirs) };
}

/** Prices, times and dates, with all that holds their figures together. */
const numbersIn = (text: string): string[] =>
  text.match(/\p{N}+(?:(?:[.,:/'’-]|[ \u00a0\u202f](?=\p{N}{3}(?!\p{N})))\p{N}+)*/gu) ?? [];

/** One has changed the pounds of a price, say, and the other the pence. */
const hasNewNumber = (merged: string, { mine, theirs }: TextVersions): boolean =>
  !new Set(numbersIn(merged)).isSubsetOf(new Set([...numbersIn(mine), ...numbersIn(theirs)]));

const ended = (text: string) => (text === '' || text.endsWith('\n') ? text : `${text}\n`);

/** A last line that lacks its end is the same line once others follow it. */
function mergeLines({ base, mine, theirs }: TextVersions): MergedDocument {
  const merged = mergeEndedLines({ base: ended(base), mine: ended(mine), theirs: ended(theirs) });
  return ended(theirs) === theirs ? merged : { ...merged, source: merged.source.replace(/\n$/, '') };
}

function mergeEndedLines(versions: TextVersions): MergedDocument {
  let hasDoubled = false;
  const keepBoth = ({ base, mine, theirs }: TextVersions) => {
    const later = laterState(mine, theirs);
    if (later !== null) return later;
    hasDoubled = true;
    // To undo a new paragraph takes away all that has come between it and the one above.
    const isMineFirst = base === '' && !standsOutside(mine, theirs);
    const [first, last] = isMineFirst ? [mine, theirs] : [theirs, mine];
    return `${first.endsWith('\n') ? first : `${first}\n`}${STRUCTURED.test(last) ? '' : '\n'}${last}`;
  };
  const source = mergeTexts(versions, linesOf, (lines) => {
    let isUnclear = false;
    const merged = mergeTexts(lines, wordsOf, ({ base, mine, theirs }) => {
      // Both have written on at the same place of a line. Whoever types there stands behind their own words.
      if (base === '' && !`${mine}${theirs}`.includes('\n')) return laterState(mine, theirs) ?? mine + theirs;
      isUnclear = true;
      return '';
    });
    return isUnclear || lines.base === '' || hasNewNumber(merged, lines) ? keepBoth(lines) : merged;
  });
  return { source, hasDoubled };
}

/**
 * One of them may be an earlier state of the other, as it was saved before, or shown in another window. With the same
 * words in both, mine has the line breaks that were typed since.
 */
function laterState(mine: string, theirs: string): string | null {
  if (mine.startsWith(theirs) || hasAllWordsOf(mine, theirs)) return mine;
  return theirs.startsWith(mine) || hasAllWordsOf(theirs, mine) ? theirs : null;
}

/** In their order. */
function hasAllWordsOf(text: string, part: string): boolean {
  const words = wordsOf(text).values();
  return wordsOf(part).every((word) => word.trim() === '' || words.some((other) => other === word));
}
