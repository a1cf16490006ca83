import { restoreLineEnds, withLineFeeds } from '../../text-changes/lineEnds.ts';
import { linesOf, mergeTexts, type TextVersions, wordsOf } from '../../text-changes/mergeTexts.ts';

export interface MergedDocument {
  source: string;
  /** Whether both wrote in the same place, so that both versions now stand there, one after the other. */
  hasDoubled: boolean;
}

/**
 * Lines that need no blank line before them: their own line breaks already join them, as in a list, or set them apart.
 */
const STRUCTURED = /^(?:\s|[-*+>|#]|\d+[.)]\s|`{3}|~{3}|$)/;

/** Whether only `other` continues the list or table at the place where both were added. */
const standsOutside = (added: string, other: string) =>
  (added.startsWith('\n') && !other.startsWith('\n')) || (other.endsWith('\n\n') && !added.endsWith('\n\n'));

/** Two people, or one and a Bot, have changed a document at the same time: nothing that either wrote is lost. */
export function mergeDocuments(versions: TextVersions): MergedDocument {
  const { base, mine, theirs } = versions;
  if (theirs === base) return { source: mine, hasDoubled: false };
  if (mine === base) return { source: theirs, hasDoubled: false };
  if (!`${base}${mine}${theirs}`.includes('\r')) return mergeLines(versions);
  // Somebody who writes the whole text anew may use other line ends, which doesn't count as a change.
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
    // Undoing a new paragraph removes everything that has come between it and the one above.
    const isMineFirst = base === '' && !standsOutside(mine, theirs);
    const [first, last] = isMineFirst ? [mine, theirs] : [theirs, mine];
    return `${first.endsWith('\n') ? first : `${first}\n`}${STRUCTURED.test(last) ? '' : '\n'}${last}`;
  };
  const source = mergeTexts(versions, linesOf, (lines) => {
    let isUnclear = false;
    const merged = mergeTexts(lines, wordsOf, ({ base, mine, theirs }) => {
      // Both have added words at the same place in a line. Mine come first, since my caret is right behind them.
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

/** In the same order. */
function hasAllWordsOf(text: string, part: string): boolean {
  const words = wordsOf(text).values();
  return wordsOf(part).every((word) => word.trim() === '' || words.some((other) => other === word));
}
