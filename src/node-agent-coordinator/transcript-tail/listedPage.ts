import type {
  ListOrvoBotTranscriptEntriesResponse as Listing,
  OrvoBotTranscriptEntry as EntryRow,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { TailPage } from '../../contracts/coordinator/tailPage.ts';
import { entryOfRow } from './agentState.ts';

/** A listing asks for one row more than the page holds: that one tells whether there is more history. */
export function pageOfListing(
  rows: readonly EntryRow[],
  bodies: ReadonlyMap<bigint, Uint8Array>,
  { limit, hasMore }: { limit: number; hasMore: boolean },
): Omit<TailPage, 'ordered'> {
  const entries = rows.flatMap((row) => entryOfRow(row, bodies.get(row.seq) ?? new Uint8Array()) ?? []);
  if (!hasMore) return { entries };
  const kept = entries.slice(-limit);
  const preceding = entries.at(-limit - 1)?.timestampMs;
  return {
    entries: kept,
    nextBeforeSeq: kept[0]?.seq ?? Number(rows[0]?.seq),
    ...(typeof preceding === 'number' && { precedingTimestampMs: preceding }),
  };
}

export const readFactsOf = ({ unreadAnchor, cloudAgentPeerIds, cloudAgentPeerIdsKnown }: Listing) => ({
  ...(unreadAnchor && { unreadAnchor: anchorOf(unreadAnchor) }),
  ...(cloudAgentPeerIdsKnown && { cloudAgentPeerIds }),
});

const anchorOf = ({ hasNewerRows, entryId, seq, newerRows }: NonNullable<Listing['unreadAnchor']>) =>
  hasNewerRows && entryId
    ? ({ kind: 'at', entryId, seq: Number(seq), newerRows } as const)
    : ({ kind: 'none' } as const);
