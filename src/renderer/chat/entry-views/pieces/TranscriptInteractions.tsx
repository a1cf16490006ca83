import { createContext, type ReactNode, use, useMemo } from 'react';
import { useRequiredContext } from '../../../platform/ui-kit/state/requiredContext.ts';
import { type ShownTranscript, ShownTranscriptContext } from '../../references/shownTranscript.ts';
import type { MessageAuthorAttribution } from '../../rows/authorship.ts';

export type EntryLookup = Pick<ShownTranscript, 'resolveEntry' | 'isEntryInScope'>;

export interface SendActions {
  resendFailed(nonce: string): void;
  deleteFailed(nonce: string): void;
  /** Puts a message that hasn't been sent yet back into its composer. */
  cancelQueued?: (nonce: string) => void;
}

export interface ReplyTarget {
  replyToId: string;
  replyQuote?: string;
}

export interface ExchangeTarget {
  kind: 'agent' | 'cloud-agent';
  id: string;
}

/**
 * What rows know of their conversation and may ask of its screen. An action that is absent isn't offered.
 * Every row follows this value, so it must not change with the entries: read those through a ref.
 */
export interface TranscriptInteractions extends ShownTranscript {
  /** The session that the rows come from. Absent or empty for the default one. */
  sessionId?: string;
  viewer?: MessageAuthorAttribution;
  rendersPageWidgets?: boolean;
  isReadOnly: boolean;
  isTransportDown?: boolean;
  /** Called before a card changes its size, so that it keeps its place. */
  holdEntry?(entryId: string, mode: 'always' | 'unless-pinned'): void;
  canReply?: boolean;
  onReply?(target: ReplyTarget): void;
  onCreateThread?(entryId: string): void;
  sendActions?: SendActions;
  /** The button that was pressed goes away, so the focus needs a new place. */
  onAfterSendAction?(): void;
  openAgentExchange?(target: ExchangeTarget, name: string): void;
  /** `entryId` is the newest message with that peer in the row. */
  prefetchAgentExchange?(
    peerId: string,
    reference: { entryId: string } | undefined,
    signal: AbortSignal,
  ): void;
}

const InteractionsContext = createContext<TranscriptInteractions | null>(null);

export interface TranscriptInteractionsProviderProps {
  interactions: TranscriptInteractions;
  /** Replaces the lookup of `interactions`, for a view that finds entries elsewhere. */
  lookup?: EntryLookup;
  children: ReactNode;
}

/** Also serves the references inside message text. */
export function TranscriptInteractionsProvider({
  interactions,
  lookup,
  children,
}: TranscriptInteractionsProviderProps) {
  const value = useMemo(
    () => (lookup ? { ...interactions, ...lookup } : interactions),
    [interactions, lookup],
  );
  return (
    <InteractionsContext value={value}>
      <ShownTranscriptContext value={value}>{children}</ShownTranscriptContext>
    </InteractionsContext>
  );
}

export const useTranscriptInteractions = (): TranscriptInteractions =>
  useRequiredContext(InteractionsContext, 'A transcript row', 'TranscriptInteractionsProvider');

export const useIsInTranscript = (): boolean => use(InteractionsContext) !== null;

/** Scrolls to an entry, or opens it where it can be seen. */
export function showEntry(transcript: ShownTranscript, entryId: string): void {
  if (transcript.isEntryInScope(entryId)) transcript.scrollToEntry(entryId);
  else transcript.revealEntry(entryId);
}
