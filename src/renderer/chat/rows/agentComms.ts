import type { EntryPeer, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

export interface AgentCommPeer {
  id: string;
  /** `cloud-agent`, or a kind of Bot. */
  kind: string;
  name: string;
}

export interface AgentExchange {
  direction: 'inbound' | 'outbound';
  peer: AgentCommPeer;
}

export type AgentCommSummary =
  | ({ kind: 'single' } & AgentExchange)
  | { kind: 'fanout'; peers: readonly AgentCommPeer[] }
  | { kind: 'thread'; messageCount: number; peers: readonly AgentCommPeer[] };

/** A message between the Bot and another agent. */
export const isAgentComm = (entry: TranscriptEntry): boolean =>
  entry.kind === 'message' && (entry.fromAgent ?? entry.toAgent) != null;

export function agentExchangeOf(entry: TranscriptEntry): AgentExchange | null {
  if (entry.kind !== 'message') return null;
  const peer = entry.fromAgent ?? entry.toAgent;
  if (typeof peer?.id !== 'string') return null;
  return { direction: entry.fromAgent ? 'inbound' : 'outbound', peer: peerOf(peer) };
}

const peerOf = ({ id, kind = 'agent', name }: EntryPeer): AgentCommPeer => ({ id, kind, name: name || id });

export const isCloudAgent = (peer: AgentCommPeer | undefined): boolean => peer?.kind === 'cloud-agent';

export function summarizeAgentComms(messages: readonly TranscriptEntry[]): AgentCommSummary | null {
  const exchanges = messages.flatMap((message) => agentExchangeOf(message) ?? []);
  const [first] = exchanges;
  if (!first) return null;
  if (exchanges.length === 1) return { kind: 'single', ...first };
  const peers = [...new Map(exchanges.map(({ peer }) => [peer.id, peer])).values()];
  const isFanout =
    peers.length === exchanges.length && exchanges.every(({ direction }) => direction === 'outbound');
  return isFanout ? { kind: 'fanout', peers } : { kind: 'thread', messageCount: exchanges.length, peers };
}
