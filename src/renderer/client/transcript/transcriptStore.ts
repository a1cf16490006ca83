import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { normalizeSessionId } from '../../../foundation/model/bots/sessionIds.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { TailPage, TailRead } from '../../../contracts/coordinator/tailPage.ts';
import type { OutboxTranscript, SendKey } from '../send/outboxTranscript.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { logicalNonceOf } from './nonces.ts';
import { createThread, type Thread, type TranscriptSnapshot } from './thread.ts';
import { parseTranscriptEvent } from './transcriptEvents.ts';
import { type ThreadId, threadOfKey, transcriptKeyOf } from './transcriptKey.ts';

interface OfSession {
  sessionId?: string;
}

export interface TranscriptStore extends Omit<OutboxTranscript, 'stagedSources'> {
  snapshotsFor(agentId: string, options?: OfSession): CellView<TranscriptSnapshot>;
  findEntrySessionId(agentId: string, entryId: string): string | null;
  /** Opens the conversation with the view's own read. Fails only while there is nothing to show. */
  hydrateFromOpen(
    agentId: string,
    openRead: (read: TailRead) => Promise<TailPage>,
    options?: OfSession,
  ): Promise<void>;
  ingestEvent(event: Readonly<Record<string, unknown>>): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

export interface TranscriptStoreDeps {
  source: Pick<CoordinatorSource, 'getAgentTranscriptTail'>;
  clock: Clock;
}

/** The conversations that this window has opened. */
export function createTranscriptStore({ source, clock }: TranscriptStoreDeps): TranscriptStore {
  const threads = new Map<string, Thread>();
  const echoed = createListeners<[SendKey]>();
  let openedKey: string | null = null;

  const threadFor = (agentId: string, sessionId?: string): Thread => {
    const id: ThreadId = { agentId, sessionId: normalizeSessionId(sessionId) };
    const key = transcriptKeyOf(id);
    const known = threads.get(key);
    if (known) return known;
    const thread = createThread(key, {
      clock,
      // Nobody waits for these reads, so they wake no box.
      read: (read) => source.getAgentTranscriptTail(read, { demand: 'background' }),
      id,
      isOpened: () => openedKey === key,
      onEchoed: (nonce) => echoed.tell({ ...id, nonce }),
    });
    threads.set(key, thread);
    return thread;
  };

  return {
    snapshotsFor: (agentId, { sessionId } = {}) => threadFor(agentId, sessionId).snapshots,
    findEntrySessionId(agentId, entryId) {
      const holds = ({ id }: TranscriptEntry) => id === entryId;
      for (const { id, snapshots } of threads.values())
        if (id.agentId === agentId && snapshots.get().entries.some(holds)) return id.sessionId;
      return null;
    },
    hydrateFromOpen(agentId, openRead, { sessionId } = {}) {
      const thread = threadFor(agentId, sessionId);
      openedKey = transcriptKeyOf(thread.id);
      return thread.open(openRead);
    },
    ingestEvent(payload) {
      const event = parseTranscriptEvent(payload);
      if (!event) {
        const { agentId = payload.activeAgentId } = payload;
        if (typeof agentId === 'string') threads.get(transcriptKeyOf({ agentId, sessionId: '' }))?.refresh();
        return;
      }
      // Whoever opens another conversation later reads it then.
      const id = threadOfKey(event.ordered.replicaKey);
      if (id) threads.get(transcriptKeyOf(id))?.ingest(event);
    },

    insertOptimistic: (agentId, send, { sessionId } = {}) => threadFor(agentId, sessionId).putSend(send),
    removeOptimistic: ({ agentId, sessionId, nonce }) =>
      threadFor(agentId, sessionId).dropSend(logicalNonceOf(nonce)),
    confirmOptimistic: ({ agentId, sessionId, nonce }, { isEchoed = false } = {}) =>
      threadFor(agentId, sessionId).confirmSend(logicalNonceOf(nonce), isEchoed),
    refresh: (agentId, { sessionId } = {}) => threadFor(agentId, sessionId).refresh(),
    onEchoed: echoed.add,

    noteReconnect() {
      for (const thread of threads.values()) thread.reconnect();
    },
    reset() {
      openedKey = null;
      for (const thread of threads.values()) thread.reset();
    },
    dispose() {
      for (const thread of threads.values()) thread.dispose();
      threads.clear();
    },
  };
}
