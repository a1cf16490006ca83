import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { OptimisticSend } from '../transcript/optimisticSends.ts';

export interface SendKey {
  agentId: string;
  sessionId: string;
  nonce: string;
}

/** Leads from a sent file back to the local one, so that its preview goes on showing that. */
export interface StagedSources {
  noteCommitted(stagedPaths: readonly string[], committedPaths: readonly string[]): void;
  note(own: readonly TranscriptEntry[], nonce: string, entries: readonly TranscriptEntry[]): void;
  stagedSourceFor(path: string): string | undefined;
  release(path: string): void;
  clear(): void;
}

/** All that the outbox sees of the transcripts. */
export interface OutboxTranscript {
  insertOptimistic(agentId: string, send: OptimisticSend, options?: { sessionId?: string }): void;
  removeOptimistic(key: SendKey): void;
  /** The box has taken the send. With `isEchoed`, it stands in the transcript already. */
  confirmOptimistic(key: SendKey, options?: { isEchoed?: boolean }): void;
  refresh(agentId: string, options?: { sessionId?: string }): void;
  stagedSources: StagedSources;
  onEchoed(fn: (key: SendKey) => void): () => void;
}
