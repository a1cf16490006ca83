import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { logicalNonceOf } from './nonces.ts';

/** What the user has sent, shown before the Bot's box repeats it. */
export interface OptimisticSend {
  nonce: string;
  entries: readonly TranscriptEntry[];
  status: 'pending' | 'queued' | 'failed' | 'accepted';
  /** The box may not have it, and nobody knows. */
  isUndelivered?: boolean;
}

/** How an entry of the user's own stands that the box hasn't repeated yet. */
export interface EntrySendState {
  kind: OptimisticSend['status'];
  nonce: string;
  /** Of a send with several entries, the last one has the buttons. */
  isActionOwner: boolean;
  isUndelivered?: boolean;
}

/** Whether the box's entries hold all of the send. */
export function isEchoed(
  { nonce, entries: own }: OptimisticSend,
  entries: readonly TranscriptEntry[],
): boolean {
  const echoes = entries.filter(
    ({ clientNonce }) => clientNonce !== undefined && logicalNonceOf(clientNonce) === logicalNonceOf(nonce),
  );
  if (own.some(({ kind }) => kind === 'message')) return echoes.some(({ kind }) => kind === 'message');
  return own.length > 0 && echoes.length >= own.length;
}

/** What failed keeps its place in time; the rest comes last, since the box hasn't answered it yet. */
export function withOptimisticSends(
  entries: readonly TranscriptEntry[],
  sends: readonly OptimisticSend[],
): readonly TranscriptEntry[] {
  if (sends.length === 0) return entries;
  const failed = sends.filter(({ status }) => status === 'failed').flatMap((send) => send.entries);
  const others = sends.filter(({ status }) => status !== 'failed').flatMap((send) => send.entries);
  const merged = [...entries];
  for (const entry of failed) {
    const later = merged.findIndex(({ timestampMs = 0 }) => timestampMs > (entry.timestampMs ?? Infinity));
    merged.splice(later < 0 ? merged.length : later, 0, entry);
  }
  return [...merged, ...others];
}

export const entrySendStatesOf = (sends: readonly OptimisticSend[]): ReadonlyMap<string, EntrySendState> =>
  new Map(
    sends.flatMap(({ nonce, entries, status: kind, isUndelivered }) =>
      entries.map((entry, index) => {
        const isActionOwner = index === entries.length - 1;
        return [entry.id, { kind, nonce, isActionOwner, ...(isUndelivered && { isUndelivered }) }] as const;
      }),
    ),
  );
