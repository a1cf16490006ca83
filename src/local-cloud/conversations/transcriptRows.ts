import { createHash } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import type {
  OrvoBotTranscriptEntrySchema,
  OrvoBotTranscriptWatchFrameSchema,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { Entry, Transcript, TranscriptChange } from '../world/transcript.ts';

export type WatchFrame = MessageInitShape<typeof OrvoBotTranscriptWatchFrameSchema>;
type Frame = NonNullable<WatchFrame['frame']>;

export const frameOf = (frame: Frame): WatchFrame => ({ frame });

const MOST_INLINE_BYTES = 256 * 1024;
/** By their hash, under which the app asks for them. */
const largeBodies = new Map<string, Uint8Array<ArrayBuffer>>();
export const readLargeBody = (hash: string): Uint8Array<ArrayBuffer> | undefined => largeBodies.get(hash);

function carry(body: Uint8Array<ArrayBuffer>) {
  if (body.length <= MOST_INLINE_BYTES) return { body };
  const blobHash = createHash('sha256').update(body).digest('hex');
  largeBodies.set(blobHash, body);
  return { blobHash };
}

export const toRow = (
  entry: Entry,
  version: number,
): MessageInitShape<typeof OrvoBotTranscriptEntrySchema> => ({
  seq: BigInt(entry.seq),
  entryKind: entry.kind,
  entryId: entry.id,
  updatedSeq: BigInt(version),
  ...carry(new TextEncoder().encode(JSON.stringify(entry))),
});

const toDelete = ({ id, seq, version }: { id: string; seq: number; version: number }) => ({
  seq: BigInt(seq),
  updatedSeq: BigInt(version),
  entryId: id,
});

const ROWS_IN_A_FRAME = 100;

/** Brings up to date a reader that has seen everything up to a version of some generation. */
export function replayFrames(
  { record }: Transcript,
  seen: { generation: number; version: number },
): WatchFrame[] {
  const { agentId, sessionId, generation } = record;
  const isOfToday = seen.generation === generation;
  // The reader's version comes from another world, which had come further.
  if (isOfToday && seen.version > record.version)
    return [frameOf({ case: 'cursorTooOld', value: { agentId, sessionId, generation } })];
  const after = isOfToday ? seen.version : 0;
  const rows = record.rows.filter((row) => row.version > after);
  const deletes = record.removed.filter((removal) => removal.version > after).map(toDelete);
  const place = { agentId, sessionId, generation, replay: true };
  const frames: WatchFrame[] = isOfToday ? [] : [clearedFrame(record)];
  for (let at = 0; at < rows.length; at += ROWS_IN_A_FRAME) {
    const entries = rows.slice(at, at + ROWS_IN_A_FRAME).map((row) => toRow(row.entry, row.version));
    frames.push(frameOf({ case: 'rows', value: { ...place, entries } }));
  }
  if (deletes.length > 0) frames.push(frameOf({ case: 'rows', value: { ...place, deletes } }));
  return frames;
}

export function changeFrame({ record }: Transcript, change: TranscriptChange): WatchFrame {
  if (change.kind === 'cleared') return clearedFrame(record);
  const { agentId, sessionId, generation } = record;
  const changed =
    change.kind === 'removed'
      ? { deletes: [toDelete(change)] }
      : { entries: [toRow(change.entry, change.version)] };
  return frameOf({ case: 'rows', value: { agentId, sessionId, generation, ...changed } });
}

const clearedFrame = ({ agentId, sessionId, generation }: Transcript['record']) =>
  frameOf({ case: 'cleared', value: { agentId, sessionId, newGeneration: generation } });
