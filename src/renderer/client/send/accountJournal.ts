import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { createDelivery } from './delivery.ts';
import type { DraftIds } from './drafts/draftSlot.ts';
import { dropDraftCopies, noteEchoed, noteWithdrawnElsewhere } from './endings.ts';
import {
  findSend,
  hideSend,
  isOpen,
  type OpenSend,
  type Outbox,
  recordOf,
  releaseCaller,
  showSend,
} from './outbox.ts';
import { receiptOf, promptRecordOf, type SendArgs } from './sendArgs.ts';
import { newSend, restoredState } from './sendState.ts';
import { createUserActions } from './userActions.ts';

/** Storing a prompt takes some milliseconds. */
const STORE_PATIENCE_MS = 250;

export type AccountJournal = ReturnType<typeof createAccountJournal>;

/** How sends enter one account's outbox: from the user, or from an earlier page. */
export function createAccountJournal(outbox: Outbox, isConnected: () => boolean) {
  const { accountSlot, sends, storage, drafts, clock, lifetime } = outbox;
  const delivery = createDelivery(outbox, isConnected);
  const storePatience = createDelayPolicy({ name: 'send-store-patience', delayMs: STORE_PATIENCE_MS, clock });
  /** A second read of the storage must bring back none of these. */
  const everKnown = new Set<string>();
  let isReadInFull = true;
  let lastCreatedAtMs = 0;

  lifetime.addEventListener('abort', () => {
    // The prompts of the last account are stored, and go out when it comes back.
    for (const send of sends.values()) {
      releaseCaller(send);
      send.ackWindow?.dispose();
    }
  });

  const sendPrompt = async (args: SendArgs) => {
    // The time also keeps the order, through a restart.
    lastCreatedAtMs = Math.max(clock.now(), lastCreatedAtMs + 1);
    const nonce = crypto.randomUUID();
    const send: OpenSend = {
      record: promptRecordOf(args, { nonce, createdAtMs: lastCreatedAtMs }),
      state: newSend(clock.now()),
      lock: 'user',
      caller: null,
      isAgentRunningAtSendStart: outbox.isAgentRunning(args.agentId),
    };
    const keep = (consumed?: DraftIds) => {
      send.record = {
        ...send.record,
        consumedDraftId: consumed?.draftId,
        consumedDraftContentId: consumed?.contentId,
      };
      return storage.write(accountSlot, recordOf(send));
    };
    everKnown.add(nonce);
    // It takes its place in the Bot's line now; the lock holds it there until it is stored.
    sends.set(nonce, send);
    // Shown at once, the prompt would look sent, and a crash could still lose it. While the host hangs, though, its
    // words must be somewhere.
    const hanging = storePatience.arm(() => showSend(outbox, send));
    try {
      await (args.draftSlotKey === undefined
        ? keep()
        : drafts.handOver(args.draftSlotKey, send.record.draftRecovery, keep));
    } catch (error) {
      sends.delete(nonce);
      hideSend(outbox, send);
      delivery.deliver(args.agentId);
      throw error;
    } finally {
      hanging.dispose();
    }
    if (!isOpen(outbox, send)) return;
    const caller = { ...Promise.withResolvers<void>(), isResend: false };
    Object.assign(send, { caller, lock: null });
    showSend(outbox, send);
    delivery.deliver(args.agentId);
    args.onJournaled?.(receiptOf(send.record));
    await caller.promise;
  };

  const restore = async () => {
    isReadInFull = true;
    await drafts.settled();
    await outbox.moves.settled();
    const { records, isComplete } = await storage.readAll(accountSlot);
    isReadInFull = isComplete;
    for (const record of records) {
      const logical = logicalNonceOf(record.nonce);
      if (lifetime.aborted || everKnown.has(logical)) continue;
      const send: OpenSend = {
        record,
        state: restoredState(record),
        lock: null,
        caller: null,
        isUnresolved: true,
      };
      const dropped = dropDraftCopies(outbox, send);
      reportOutcome('send-journal', dropped);
      await Promise.allSettled([dropped]);
      // Another window may have withdrawn it meanwhile.
      if (everKnown.has(logical)) continue;
      everKnown.add(logical);
      lastCreatedAtMs = Math.max(lastCreatedAtMs, record.createdAtMs);
      sends.set(logical, send);
      showSend(outbox, send);
    }
  };

  return {
    ...createUserActions(outbox, delivery),
    accountSlot,
    sendPrompt,
    restore,
    resume() {
      if (isReadInFull) delivery.resume();
      else reportOutcome('send-journal', restore().finally(delivery.resume));
    },
    noteWithdrawnElsewhere(nonce: string) {
      everKnown.add(logicalNonceOf(nonce));
      const send = findSend(outbox, nonce);
      if (!send) return;
      noteWithdrawnElsewhere(outbox, send);
      delivery.deliver(send.record.input.agentId);
    },
    noteEchoed(nonce: string) {
      const send = findSend(outbox, nonce);
      if (!send) return;
      noteEchoed(outbox, send);
      // Its successor needn't sit out the delay. Not from here, though: the transcript is in the middle of a change.
      queueMicrotask(() => delivery.deliver(send.record.input.agentId));
    },
  };
}
