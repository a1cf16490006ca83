import type { Clock } from '../../../foundation/clock.ts';
import { normalizeSessionId } from '../../../foundation/model/bots/sessionIds.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../serialQueue.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { createDelivery, type Postponement } from './delivery.ts';
import type { DraftsStore } from './drafts/draftsStore.ts';
import type { OutboxTranscript, SendKey } from './outboxTranscript.ts';
import { optimisticSendOf, parseSendRecord, type SendInput, type SendRecord } from './sendRecord.ts';

export interface SendPromptArgs extends SendInput, Pick<SendRecord, 'consumedDraftId'> {
  /** By the nonce, a view can follow the row that has just appeared. */
  onNonceAssigned?(nonce: string): void;
}

export interface SendJournal {
  /**
   * Resolves when the box has the prompt, or when it waits for a better moment. Rejects when the prompt was refused:
   * nothing is left of it then, and the text is the caller's again.
   */
  sendPrompt(args: SendPromptArgs): Promise<void>;
  resendFailed(nonce: string): Promise<void>;
  deleteFailed(nonce: string): Promise<void>;
  restore(accountSlot: string | null): Promise<void>;
  connect(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

export interface SendJournalDeps {
  /** The plain one: what it refuses for want of a port waits here. */
  source: CoordinatorSource;
  transcript: Omit<OutboxTranscript, 'stagedSources'>;
  registry: SliceRegistry;
  drafts: Pick<DraftsStore, 'noteSent'>;
  clock: Clock;
}

/**
 * The user's prompts on their way into the transcript. Each is kept on this computer before it goes out, and until
 * the transcript shows it, so it outlives this page and the app.
 */
export function createSendJournal(deps: SendJournalDeps): SendJournal {
  const { source, transcript, registry, drafts, clock } = deps;
  // An entry for each prompt: several windows may send at once.
  const slice = registry.register('send-journal');
  const { schemaVersion } = sliceDescriptor('send-journal');
  const storage = createSerialQueue('send-journal');
  const records = new Map<string, SendRecord>();
  const callers = new Map<string, PromiseWithResolvers<void>>();
  let slot: string | null = null;

  const keyOf = ({ nonce, input }: SendRecord): SendKey => ({
    agentId: input.agentId,
    sessionId: normalizeSessionId(input.sessionId),
    nonce,
  });
  const show = (record: SendRecord, postponed: Postponement = 'pending') =>
    transcript.insertOptimistic(record.input.agentId, optimisticSendOf(record, postponed), {
      sessionId: normalizeSessionId(record.input.sessionId),
    });
  const keep = async (record: SendRecord) => {
    const of = slot;
    const kept = await storage.enqueue(() => slice.writeSub(of, logicalNonceOf(record.nonce), record));
    if (!kept.ok) throw kept.error;
  };
  const forget = async (record: SendRecord) => {
    const of = slot;
    const logical = logicalNonceOf(record.nonce);
    records.delete(logical);
    const removed = await storage.enqueue(() => slice.removeSub(of, logical));
    if (!removed.ok) throw removed.error;
  };
  const release = (record: SendRecord) => {
    const logical = logicalNonceOf(record.nonce);
    callers.get(logical)?.resolve();
    callers.delete(logical);
  };

  const delivery = createDelivery({
    source,
    clock,
    accountSlot: () => slot,
    pending: () =>
      [...records.values()]
        .filter(({ refusal }) => refusal === null)
        .sort((a, b) => a.createdAtMs - b.createdAtMs),
    replace(record) {
      records.set(logicalNonceOf(record.nonce), record);
      show(record);
      return keep(record);
    },
    noteAccepted(record, isInTranscript) {
      release(record);
      transcript.confirmOptimistic(keyOf(record), { isEchoed: isInTranscript });
    },
    notePostponed(record, why) {
      release(record);
      show(record, why);
    },
    noteRefused(record, error) {
      const logical = logicalNonceOf(record.nonce);
      const caller = callers.get(logical);
      callers.delete(logical);
      if (caller) {
        transcript.removeOptimistic(keyOf(record));
        // A page that ends before this would find the prompt again, beside the text that its author got back.
        const forgotten = forget(record);
        reportOutcome('send-journal', forgotten);
        const handBack = () => caller.reject(error);
        return void forgotten.then(handBack, handBack);
      }
      const refused = { ...record, refusal: error.failure.code };
      records.set(logical, refused);
      show(refused);
      reportOutcome('send-journal', keep(refused));
    },
  });

  const stopListening = transcript.onEchoed(({ nonce }) => {
    const record = records.get(logicalNonceOf(nonce));
    if (!record) return;
    release(record);
    delivery.noteEchoed(record);
    reportOutcome('send-journal', forget(record));
  });

  return {
    async sendPrompt({ onNonceAssigned, consumedDraftId, ...input }) {
      const of = slot;
      if (of === null) throw clientRefusal(failureCodes.accountChanged, 'Nobody is signed in.');
      const nonce = crypto.randomUUID();
      const createdAtMs = clock.now();
      const record: SendRecord = { nonce, input, createdAtMs, consumedDraftId, refusal: null };
      onNonceAssigned?.(nonce);
      show(record);
      try {
        await keep(record);
      } catch (error) {
        if (of === slot) transcript.removeOptimistic(keyOf(record));
        throw error;
      }
      // Kept for the account that has left, it goes out when that one comes back.
      if (of !== slot) return;
      if (consumedDraftId !== undefined) drafts.noteSent(consumedDraftId);
      records.set(nonce, record);
      const caller = Promise.withResolvers<void>();
      callers.set(nonce, caller);
      delivery.deliver(input.agentId);
      await caller.promise;
    },
    async resendFailed(nonce) {
      const record = records.get(logicalNonceOf(nonce));
      if (!record) return;
      const pending = { ...record, refusal: null };
      if (record.refusal !== null) await keep(pending);
      records.set(logicalNonceOf(nonce), pending);
      show(pending);
      delivery.deliver(record.input.agentId);
    },
    async deleteFailed(nonce) {
      const record = records.get(logicalNonceOf(nonce));
      if (!record) return;
      try {
        await forget(record);
      } catch (error) {
        // It would be back after the next start.
        records.set(logicalNonceOf(nonce), record);
        throw error;
      }
      transcript.removeOptimistic(keyOf(record));
    },

    async restore(accountSlot) {
      slot = accountSlot;
      if (accountSlot === null) return;
      await storage.settled();
      try {
        for (const logical of await slice.listSubKeys(accountSlot)) {
          const read = await slice.readSub(accountSlot, logical);
          if (slot !== accountSlot) return;
          // A newer version knows more of its prompts, and delivers them itself.
          if (read.kind === 'envelope' && read.envelope.schemaVersion !== schemaVersion) continue;
          const record = read.kind === 'envelope' ? parseSendRecord(read.envelope.value) : null;
          if (read.kind === 'envelope') read.receipt.classify(record ? 'ok' : 'corrupt');
          if (!record) storage.post(() => slice.removeSub(accountSlot, logical));
          else if (!records.has(logical)) {
            if (record.consumedDraftId !== undefined) drafts.noteSent(record.consumedDraftId);
            records.set(logical, record);
            delivery.noteRestored(record);
            show(record);
          }
        }
      } catch (error) {
        // They are still there, for the next start.
        captureError(error, { area: 'send-journal', level: 'warning' });
      }
    },
    connect: delivery.deliverAll,
    noteReconnect: delivery.deliverAll,
    reset() {
      slot = null;
      delivery.reset();
      // Their prompts are kept, and go out when their account comes back.
      for (const caller of callers.values()) caller.resolve();
      callers.clear();
      records.clear();
    },
    dispose() {
      stopListening();
      delivery.dispose();
    },
  };
}
