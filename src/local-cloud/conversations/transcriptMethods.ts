import { Code, ConnectError } from '@connectrpc/connect';
import { TranscriptsMethods } from '../../proto/duzaziru/v1/transcripts_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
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
    listOrvoBotTranscriptEntries({ agentId, sessionId, beforeSeq, limit }, context) {
      const account = callerOf(context);
      if (!account.bots.find(agentId)) throw new ConnectError(`There is no Bot ${agentId}.`, Code.NotFound);
      const { record } = account.transcript(agentId, sessionId);
      const rows = record.rows.filter(
        ({ entry }) => beforeSeq === undefined || entry.seq < Number(beforeSeq),
      );
      return {
        generation: record.generation,
        updatedSeqLocked: true,
        entries: rows
          .slice(-Math.min(limit || 50, LONGEST_LISTING))
          .reverse()
          .map((row) => toRow(row.entry, row.version)),
      };
    },
  });
