import { Code, ConnectError } from '@connectrpc/connect';
import { TranscriptsMethods } from '../../proto/duzaziru/v1/transcripts_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { TranscriptRecord } from '../world/transcript.ts';
import { readLargeBody, toRow } from './transcriptRows.ts';
import type { WatchStreams } from './watchStreams.ts';

const LONGEST_LISTING = 500;

export const transcriptMethods = ({ watchStreams }: { watchStreams: WatchStreams }) =>
  backendMethods('OrvoBotService', TranscriptsMethods, {
    watchOrvoBotTranscripts: (request, context) =>
      watchStreams.open(callerOf(context), request, context.signal),
    readOrvoBotTranscriptBlobs: ({ hashes }) => ({
      bodies: Object.fromEntries(
        hashes.flatMap((hash) => {
          const body = readLargeBody(hash);
          return body ? [[hash, body]] : [];
        }),
      ),
    }),
    listOrvoBotTranscriptEntries({ agentId, sessionId, beforeSeq, limit, unreadBoundaryMs }, context) {
      const account = callerOf(context);
      if (!account.bots.find(agentId)) throw new ConnectError(`There is no Bot ${agentId}.`, Code.NotFound);
      const { record } = account.transcript(agentId, sessionId);
      const rows = record.rows.filter(
        ({ entry }) => beforeSeq === undefined || entry.seq < Number(beforeSeq),
      );
      return {
        generation: record.generation,
        updatedSeqLocked: true,
        ...(unreadBoundaryMs !== undefined && {
          unreadAnchor: anchorOf(record.rows, Number(unreadBoundaryMs)),
        }),
        entries: rows
          .slice(-Math.min(limit || 50, LONGEST_LISTING))
          .reverse()
          .map((row) => toRow(row.entry, row.version)),
      };
    },
  });

/** The last row that the user has read, and how many have come since. */
function anchorOf(rows: TranscriptRecord['rows'], boundaryMs: number) {
  const at = rows.findLastIndex(({ entry }) => entry.timestampMs <= boundaryMs);
  const entry = rows[at]?.entry;
  const newerRows = rows.length - 1 - at;
  return {
    hasNewerRows: newerRows > 0,
    newerRows,
    ...(entry && { entryId: entry.id, seq: BigInt(entry.seq) }),
  };
}
