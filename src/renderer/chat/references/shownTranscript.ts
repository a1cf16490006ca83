import { createContext, useContext } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageAuthorAttribution } from '../rows/authorship.ts';

/** What references in a text need of the conversation around it. Every pill follows this value: keep it stable. */
export interface ShownTranscript {
  agentId: string;
  groupChatId?: string;
  viewer?: MessageAuthorAttribution;
  resolveEntry(entryId: string): TranscriptEntry | null | undefined;
  isEntryInScope(entryId: string): boolean;
  scrollToEntry(entryId: string): void;
  /** Widens what the view shows until it holds the entry. */
  revealEntry(entryId: string): void;
  /** False where the user can't leave the surface, as in a floating panel. */
  followsReferences?: boolean;
  showsFullPreviews?: boolean;
}

/** The transcript that references look up their messages in. Without it, a reference shows its label. */
export const ShownTranscriptContext = createContext<ShownTranscript | null>(null);

export const useShownTranscript = (): ShownTranscript | null => useContext(ShownTranscriptContext);
