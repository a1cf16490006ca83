import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { SendState } from '../send/sendState.ts';

/** What the user has sent, shown before the Bot's box repeats it. */
export interface OptimisticSend {
  /** The one that it goes out under at present. */
  nonce: string;
  /** The send's entries: its attachments, then its message. */
  entries: readonly TranscriptEntry[];
  state: SendState;
  /** When the send was found to have no connection. */
  queuedAtMs?: number | undefined;
  /** The Bot was working on something else when the user sent it. */
  isAgentRunningAtSendStart?: boolean | undefined;
}

/** A thread's sends by their logical nonce, in the order in which they were made. */
export type Overlay = ReadonlyMap<string, OptimisticSend>;

/** That a send had to wait, or met a Bot at work, stays true through its later attempts. */
export function carryOver(earlier: OptimisticSend | undefined, send: OptimisticSend): OptimisticSend {
  const queuedAtMs = send.queuedAtMs ?? earlier?.queuedAtMs;
  const isAgentRunningAtSendStart =
    send.isAgentRunningAtSendStart || earlier?.isAgentRunningAtSendStart || undefined;
  return { ...send, ...withoutAbsent({ queuedAtMs, isAgentRunningAtSendStart }) };
}

const hasFailed = ({ state }: OptimisticSend) => state.kind === 'failed';

/** What failed keeps its place in time; the rest comes last, since the box hasn't answered it yet. */
export function withOptimisticSends(
  entries: readonly TranscriptEntry[],
  sends: readonly OptimisticSend[],
): readonly TranscriptEntry[] {
  if (sends.length === 0) return entries;
  const failedByPlace = Map.groupBy(sends.filter(hasFailed), (send) =>
    placeInTime(entries, send.entries[0]?.timestampMs ?? Infinity),
  );
  const merged = entries.concat(sends.flatMap((send) => (hasFailed(send) ? [] : send.entries)));
  for (const [place, failed] of [...failedByPlace].toSorted(([a], [b]) => b - a))
    merged.splice(place, 0, ...failed.flatMap((send) => send.entries));
  return merged;
}

/** An entry without a time is as old as the one before it, so it is never the first later one. */
function placeInTime(entries: readonly TranscriptEntry[], atMs: number): number {
  const later = entries.findIndex(({ timestampMs }) => timestampMs !== undefined && timestampMs > atMs);
  return later < 0 ? entries.length : later;
}
