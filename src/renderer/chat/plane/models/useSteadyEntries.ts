import { useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { sharedHeadLength } from '../../../client/transcript/sharedHead.ts';
import { streamingLengthOf } from './rowKeys.ts';

type Entries = readonly TranscriptEntry[];

/** The characters that the last entry has gained, when that is the only change. Otherwise null. */
export function streamedGrowthOf(last: Entries, next: Entries): number | null {
  if (next.length !== last.length || next.at(-1)?.id !== last.at(-1)?.id) return null;
  const [before, now] = [streamingLengthOf(last.at(-1)), streamingLengthOf(next.at(-1))];
  if (before === null || now === null || now === before) return null;
  // Several events may come in one frame.
  const compared = sharedHeadLength(last, next);
  for (let index = next.length - 2; index >= compared; index--) if (next[index] !== last[index]) return null;
  return now - before;
}

export function createSteadyEntries(): (entries: Entries) => Entries {
  let last: Entries = [];
  let steady = last;
  return (entries) => {
    if (entries !== last && streamedGrowthOf(last, entries) === null) steady = entries;
    last = entries;
    return steady;
  };
}

/** The entries as of their last change other than a streamed word, for work that mustn't be repeated for each. */
export function useSteadyEntries(entries: Entries): Entries {
  const [steadyOf] = useState(createSteadyEntries);
  return steadyOf(entries);
}
