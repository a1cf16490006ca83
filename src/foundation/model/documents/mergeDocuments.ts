import { restoreLineEnds, withLineFeeds } from '../../text-changes/lineEnds.ts';
import { linesOf, mergeTexts, type TextVersions, wordsOf } from '../../text-changes/mergeTexts.ts';

export interface MergedDocument {
  source: string;
  /** Whether both had written in the same place, where both versions now stand one after the other. */
  hasDoubled: boolean;
}

/** Their line breaks hold them together, or set them apart, as it is. */
const STRUCTURED = /^(?:\s|[-*+>|#]|\d+[.)]\s|`{3}|~{3}|$)/;

/** Two people, or one and a Bot, have changed a document at the same time: nothing that either wrote is lost. */
export function mergeDocuments(versions: TextVersions): MergedDocument {
  const { base, mine, theirs } = versions;
  if (theirs === base) return { source: mine, hasDoubled: false };
  if (!`${base}${mine}${theirs}`.includes('\r')) return mergeLines(versions);
  // Who writes the whole text anew may end its lines in another way, which is no change of them.
  const merged = mergeLines({
    base: withLineFeeds(base),
    mine: withLineFeeds(mine),
    theirs: withLineFeeds(theirs),
  });
  return { ...merged, source: restoreLineEnds(merged.source, theirs) };
}

function mergeLines(versions: TextVersions): MergedDocument {
  let hasDoubled = false;
  const keepBoth = ({ mine, theirs }: TextVersions) => {
    if (mine.trim() === '' || theirs.trim() === '') return mine.trim() === '' ? theirs : mine;
    hasDoubled = true;
    const first = theirs.endsWith('\n') ? theirs : `${theirs}\n`;
    return `${first}${STRUCTURED.test(mine) ? '' : '\n'}${mine}`;
  };
  const source = mergeTexts(versions, linesOf, (lines) => {
    let isUnclear = false;
    const merged = mergeTexts(lines, wordsOf, () => {
      isUnclear = true;
      return '';
    });
    return isUnclear || lines.base === '' ? keepBoth(lines) : merged;
  });
  return { source, hasDoubled };
}
