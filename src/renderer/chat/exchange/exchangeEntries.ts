import { useMemo } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';
import { agentExchangeOf } from '../rows/agentComms.ts';

/** What the viewed Bot and one other agent have said to each other. */
export interface Exchange {
  peerId: string;
  peerName: string;
}

/** Keeps the rows' objects from one update to the next. */
const spokenByEntry = new WeakMap<TranscriptEntry, TranscriptEntry>();

/** The chat folds these messages into one line. Here each is said in full, under its speaker's name. */
function exchangeEntriesOf(
  entries: readonly TranscriptEntry[],
  bot: NamedBot,
  peerId: string,
): TranscriptEntry[] {
  return entries.flatMap((entry) => {
    const exchange = agentExchangeOf(entry);
    if (entry.kind !== 'message' || exchange?.peer.id !== peerId) return [];
    const { id, name } = exchange.direction === 'inbound' ? exchange.peer : bot;
    const spoken: TranscriptEntry = spokenByEntry.get(entry) ?? {
      kind: 'send-message',
      id: entry.id,
      seq: entry.seq,
      timestampMs: entry.timestampMs,
      streaming: entry.isStreaming,
      author: { kind: 'agent', id, name },
      message: { type: 'text', content: entry.content },
    };
    spokenByEntry.set(entry, spoken);
    return spoken;
  });
}

export const useExchangeEntries = (
  entries: readonly TranscriptEntry[],
  { id, name }: NamedBot,
  peerId: string | undefined,
): readonly TranscriptEntry[] =>
  useMemo(
    () => (peerId === undefined ? [] : exchangeEntriesOf(entries, { id, name }, peerId)),
    [entries, id, name, peerId],
  );
