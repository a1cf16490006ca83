import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { UnreadAnchor } from '../../../contracts/coordinator/tailPage.ts';
import { noSendStates, type SendStates } from '../send/sendStatesByEntry.ts';

export type OlderPageTrigger = 'scroll' | 'library' | 'reveal';

/** The last entry read. `newerRows` is null where the service's count includes rows of other chats. */
export type ReadUpTo =
  | Exclude<UnreadAnchor, { kind: 'at' }>
  | { kind: 'at'; entryId: string; seq?: number; newerRows: number | null };

/** What is known of the entries before the oldest loaded one. */
export interface WindowEdge {
  precedingTimestampMs: number | null;
  /** Holds only for the boundary that it was asked for. */
  unreadAnchor?: { boundaryAt: number; anchor: ReadUpTo };
}

/** A conversation as views show it. Members that didn't change keep their objects, and so does each entry. */
export interface TranscriptSnapshot {
  read: ReadState<readonly TranscriptEntry[]>;
  /** Oldest first, with what the user has just sent. */
  entries: readonly TranscriptEntry[];
  hasTeamSetupRows: boolean;
  sendStates: SendStates;
  cloudAgentPeerIds: readonly string[] | null;
  /** `held`: the list of peers may still change, and with it how these cards are drawn. */
  cloudAgentCards: 'settled' | 'held';
  windowEdge: WindowEdge;
  /** The entries are those of the last run; nothing has confirmed them yet. */
  isShowingRestoredTranscript: boolean;
  loadState: 'loading' | 'ready';
  hasOlder: boolean;
  isLoadingOlder: boolean;
  isOlderPageFailed: boolean;
  landedOlderPages: number;
  discardedOlderReads: number;
  /** The last pages brought nothing for this chat, so a next one is only loaded when somebody asks. */
  isSearchPaused: boolean;
  /** Rises whenever the entries were replaced and not just added to. */
  installGeneration: number;
  loadOlder(trigger: OlderPageTrigger): Promise<void>;
}

/** What goes with the entries. */
export type SnapshotFacts = Omit<TranscriptSnapshot, 'read' | 'entries'>;

export const emptyFacts: SnapshotFacts = {
  hasTeamSetupRows: false,
  sendStates: noSendStates,
  cloudAgentPeerIds: null,
  cloudAgentCards: 'settled',
  windowEdge: { precedingTimestampMs: null },
  isShowingRestoredTranscript: false,
  loadState: 'loading',
  hasOlder: false,
  isLoadingOlder: false,
  isOlderPageFailed: false,
  landedOlderPages: 0,
  discardedOlderReads: 0,
  isSearchPaused: false,
  installGeneration: 0,
  loadOlder: async () => {},
};

export const emptySnapshot: TranscriptSnapshot = { read: { status: 'loading' }, entries: [], ...emptyFacts };
