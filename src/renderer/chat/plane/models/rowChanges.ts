import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { FoldOptions } from '../../rows/foldOptions.ts';

export type RowChangeReason = 'install' | 'cards' | 'boundary' | 'prepend' | 'edge' | 'live';

export interface FoldState {
  entries: readonly TranscriptEntry[];
  options: FoldOptions;
  installGeneration: number;
}

function isPrepend(previous: readonly TranscriptEntry[], next: readonly TranscriptEntry[]): boolean {
  const added = next.length - previous.length;
  return added > 0 && previous.length > 0 && next[added] === previous[0] && next.at(-1) === previous.at(-1);
}

export function rowChangeReason(previous: FoldState, next: FoldState): RowChangeReason {
  const differs = (option: keyof FoldOptions) =>
    !structuralEquals(previous.options[option], next.options[option]);
  if (previous.installGeneration !== next.installGeneration) return 'install';
  if (differs('holdsCloudAgentCards')) return 'cards';
  if (differs('unreadBoundaryAt')) return 'boundary';
  if (isPrepend(previous.entries, next.entries)) return 'prepend';
  return differs('precedingTimestampMs') || differs('unreadAnchor') ? 'edge' : 'live';
}
