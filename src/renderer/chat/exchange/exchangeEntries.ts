import { useMemo } from 'react';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { useCloudAgentConversation } from '../../client/cloud-agents/useCloudAgentConversation.ts';
import { useCloudAgentInfo } from '../../client/cloud-agents/useCloudAgentInfo.ts';
import { agentExchangeOf, isCloudAgent } from '../rows/agentComms.ts';
import { attachCloudAgentArtifacts, buildAgentExchangeRows } from './cloudAgentExchange.ts';

/** What the viewed Bot and one other agent have said to each other. */
export interface Exchange {
  peerId: string;
  peerName: string;
  isWithCloudAgent?: boolean;
}

/** Keeps the rows' objects from one update to the next. */
const spokenByEntry = new WeakMap<TranscriptEntry, SendMessageEntry>();

const carried = ['images', 'attachments'] as const;

/** The files beside a message's text. Payloads come unchecked, and are read where they are shown. */
const filesOf = (entry: object) =>
  Object.fromEntries(
    Object.entries(entry).filter(
      ([field, list]) => isOneOf(carried, field) && Array.isArray(list) && list.length > 0,
    ),
  );

/** The chat folds these messages into one line. Here each is said in full, under its speaker's name. */
export function agentExchangeEntries(
  entries: readonly TranscriptEntry[],
  bot: NamedBot,
  peerId: string,
): SendMessageEntry[] {
  return entries.flatMap((entry) => {
    const exchange = agentExchangeOf(entry);
    if (entry.kind !== 'message' || exchange?.peer.id !== peerId) return [];
    const { id, name, kind } =
      exchange.direction === 'inbound' ? exchange.peer : { ...bot, kind: 'agent' as const };
    const spoken: SendMessageEntry = spokenByEntry.get(entry) ?? {
      kind: 'send-message',
      id: entry.id,
      seq: entry.seq,
      timestampMs: entry.timestampMs,
      streaming: entry.isStreaming,
      author: { kind, id, name },
      message: { type: 'text', content: entry.content, ...filesOf(entry) },
    };
    spokenByEntry.set(entry, spoken);
    return spoken;
  });
}

function useCodingRun(entries: readonly TranscriptEntry[], peerId: string | undefined) {
  const peer = useMemo(() => {
    const met = entries.findLast((entry) => agentExchangeOf(entry)?.peer.id === peerId);
    return met && agentExchangeOf(met)?.peer;
  }, [entries, peerId]);
  return isCloudAgent(peer) ? peer : undefined;
}

/** The coding run whose own conversation couldn't be read, so that the exchange lacks its beginning. */
export function useUnreadableRun(entries: readonly TranscriptEntry[], peerId: string): string | null {
  const run = useCodingRun(entries, peerId);
  const read = useCloudAgentConversation(run?.id);
  return run && read?.status === 'failed' && !shownValue(read) ? run.id : null;
}

/** Includes what else a coding run did, as soon as its own conversation has been read. */
export function useExchangeEntries(
  entries: readonly TranscriptEntry[],
  { id, name }: NamedBot,
  peerId: string | undefined,
): readonly TranscriptEntry[] {
  const said = useMemo(
    () => (peerId === undefined ? [] : agentExchangeEntries(entries, { id, name }, peerId)),
    [entries, id, name, peerId],
  );
  const run = useCodingRun(entries, peerId);
  const read = useCloudAgentConversation(run?.id);
  const turns = read && shownValue(read);
  const artifacts = useCloudAgentInfo(run?.id)?.artifacts;
  return useMemo(() => {
    if (!run || !turns) return said;
    const rows = buildAgentExchangeRows(said, run, turns);
    return attachCloudAgentArtifacts(rows, run.id, artifacts?.kind === 'listed' ? artifacts.files : []);
  }, [said, run, turns, artifacts]);
}
