import type { OrderedStamp } from './gatewayWire.ts';

export interface TailRead {
  id: string;
  limit: number;
  sessionId?: string;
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
}
