import type { SessionId } from '../../foundation/model/bots/sessionIds.ts';
import type { OrderedStamp } from './gatewayWire.ts';

export interface TailRead {
  id: string;
  limit: number;
  sessionId?: SessionId;
  beforeSeq?: number;
  unreadBoundaryAt?: number;
  /** Read ahead of need. */
  background?: boolean;
}

/** A piece of a transcript, oldest entries first. */
export interface TailPage {
  entries: readonly Readonly<Record<string, unknown>>[];
  /** Present only when older entries exist. */
  nextBeforeSeq?: number;
  precedingTimestampMs?: number;
  /** The last event that the page includes. */
  ordered: OrderedStamp;
  /** Start of the entries that the user hasn't read. */
  unreadAnchor?: UnreadAnchor;
  /** Ids of the cloud agents that take part; absent when they weren't asked for. */
  cloudAgentPeerIds?: readonly string[];
}

export type UnreadAnchor =
  { kind: 'none' } | { kind: 'at'; entryId: string; seq?: number; newerRows: number };
