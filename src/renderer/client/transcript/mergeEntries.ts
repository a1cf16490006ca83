import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { attachmentsUnder, isResentEcho, resentNoncesOf, supersededEchoes } from './echoes.ts';
import type { TranscriptHistory } from './history.ts';
import { logicalNonceOf } from './nonces.ts';
import { type OptimisticSend, type Overlay, withOptimisticSends } from './optimisticSends.ts';
import { noteHead } from './sharedHead.ts';

/** The list that a view shows: history, window and the user's own sends, with each send in it once. */
export function mergeEntries(
  history: TranscriptHistory,
  window: readonly TranscriptEntry[],
  overlay: Overlay,
): readonly TranscriptEntry[] {
  const held = history.entries.length === 0 ? window : history.entries.concat(window);
  const superseded = supersededIn(history, window, overlay);
  const merged = withOptimisticSends(
    superseded.size === 0 ? held : held.filter((entry) => !superseded.has(entry)),
    [...overlay.values()].map((send) => withoutArrivedAttachments(send, window)),
  );
  if (merged === held) noteHead(merged, history.entries);
  return merged;
}

function supersededIn(
  history: TranscriptHistory,
  window: readonly TranscriptEntry[],
  overlay: Overlay,
): ReadonlySet<TranscriptEntry> {
  const resent = resentNoncesOf(overlay, [...history.resentEchoes, ...window.filter(isResentEcho)]);
  if (resent.size === 0) return new Set();
  const older = [...resent].flatMap((logical) => echoesBySend(history).get(logical) ?? []);
  return supersededEchoes(resent, overlay, [...older, ...window]);
}

const echoIndexes = new WeakMap<TranscriptHistory, ReadonlyMap<string, TranscriptEntry[]>>();

function echoesBySend(history: TranscriptHistory): ReadonlyMap<string, TranscriptEntry[]> {
  const index =
    echoIndexes.get(history) ??
    Map.groupBy(history.entries, ({ clientNonce = '' }) => logicalNonceOf(clientNonce));
  echoIndexes.set(history, index);
  return index;
}

/** A send is echoed entry by entry. Its last entry stays to the end, since it carries the send's state. */
function withoutArrivedAttachments(send: OptimisticSend, window: readonly TranscriptEntry[]): OptimisticSend {
  const arrived = Math.min(attachmentsUnder(send.nonce, window).length, send.entries.length - 1);
  return arrived > 0 ? { ...send, entries: send.entries.slice(arrived) } : send;
}
