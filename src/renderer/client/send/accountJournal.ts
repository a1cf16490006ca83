import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { watchPromptsBegunElsewhere } from './promptsBegunElsewhere.ts';
import { createDelivery } from './delivery.ts';
import { createFollowedSends } from './followedSends.ts';
import { dropDraftCopies, noteEchoed, noteWithdrawnElsewhere } from './endings.ts';
import {
  closeSend,
  findSend,
  hideSend,
  isOpen,
  type OpenSend,
  type Outbox,
  recordOf,
  releaseCaller,
  showSend,
} from './outbox.ts';
import { type ResendArgs, receiptOf, promptRecordOf, type SendArgs } from './sendArgs.ts';
import type { SendRecord } from './sendRecord.ts';
import { newSend, restoredState } from './sendState.ts';
import { createUserActions } from './userActions.ts';

/** Storing a prompt takes some milliseconds. */
const STORE_PATIENCE_MS = 250;

export type AccountJournal = ReturnType<typeof createAccountJournal>;

/** How sends enter one account's outbox: from the user, or from an earlier page. */
export function createAccountJournal(outbox: Outbox, isConnected: () => boolean) {
  const { accountSlot, sends, storage, holds, drafts, clock, lifetime } = outbox;
  const delivery = createDelivery(outbox, isConnected, {
    isBegun: () => begunElsewhere.isAny(),
    storeBegun: () => begunElsewhere.storeAll(),
    takeUp: (send) => followed.takeUp(send),
  });
  const followed = createFollowedSends(outbox, delivery.deliver);
  const actions = createUserActions(outbox, delivery);
  const storePatience = createDelayPolicy({ name: 'send-store-patience', delayMs: STORE_PATIENCE_MS, clock });
  /** Each read of the storage decides which window delivers what it finds, so only one runs at a time. */
  const arrivals = createTaskQueue();
  /** A second read of the storage must bring back none of these. */
  const everKnown = new Set<string>();
  let isReadInFull = true;
  let lastCreatedAtMs = 0;
  const begunElsewhere = watchPromptsBegunElsewhere(outbox, () => restore().finally(delivery.resume));
  const noteKnown = (logical: string) => {
    everKnown.add(logical);
    begunElsewhere.forget(logical);
  };

  lifetime.addEventListener('abort', () => {
    // The prompts of the last account are stored, and go out when it comes back.
    for (const send of sends.values()) {
      releaseCaller(send);
      send.ackWindow?.dispose();
    }
    holds.releaseAll();
  });

  const sendPrompt = async (args: SendArgs) => {
    // The time also keeps the order, through a restart.
    lastCreatedAtMs = Math.max(clock.now(), lastCreatedAtMs + 1);
    const nonce = crypto.randomUUID();
    const { draftSlotKey } = args;
    /** Names the copy that stays among the stored drafts until the prompt is in the journal. */
    const copyId = crypto.randomUUID();
    const send: OpenSend = {
      record: {
        ...promptRecordOf(args, { nonce, createdAtMs: lastCreatedAtMs }),
        ...(draftSlotKey !== undefined && { consumedDraftId: copyId, consumedDraftContentId: copyId }),
        // Online it leaves at once, and needn't be stored a second time for that.
        isUnsent: !isConnected() || outbox.isOffline() || undefined,
      },
      state: newSend(clock.now()),
      lock: 'user',
      caller: null,
      isAgentRunningAtStart: outbox.isAgentRunning(args.agentId),
    };
    const keep = async () => {
      // An older version of that draft has another id, and would come back after a crash.
      if (args.writtenIn) await drafts.settled();
      args.onLeaving?.();
      await storage.write(accountSlot, recordOf(send)).catch((error: unknown) => {
        // While the storage hung, another window may have brought the prompt to its end.
        if (findSend(outbox, nonce) === send) throw error;
      });
    };
    everKnown.add(nonce);
    holds.take(nonce);
    outbox.tellWindows('begun', nonce, draftSlotKey === undefined ? undefined : recordOf(send));
    // It takes its place in the Bot's line now; the lock holds it there until it is stored.
    sends.set(nonce, send);
    // Shown at once, the prompt would look sent, and a crash could still lose it. While the host hangs, though, its
    // words must be somewhere.
    const hanging = storePatience.arm(() => showSend(outbox, send));
    try {
      await (draftSlotKey === undefined
        ? keep()
        : drafts.handOver(draftSlotKey, send.record.draftRecovery, copyId, keep));
    } catch (error) {
      sends.delete(nonce);
      // It may have been stored all the same, and its words are a draft again.
      reportOutcome('send-journal', storage.remove(accountSlot, { nonce }));
      outbox.tellWindows('ended', nonce);
      holds.release(nonce);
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

  /** Another window got no answer when it stored the prompt, and stored it again after it had been delivered. */
  const removeEnded = async ({ nonce }: SendRecord) => {
    const logical = logicalNonceOf(nonce);
    if (!(await holds.takeIfFree(logical))) return;
    const removed = storage.remove(accountSlot, { nonce });
    reportOutcome('send-journal', removed);
    await Promise.allSettled([removed]);
    holds.release(logical);
  };
  const readStored = async () => {
    isReadInFull = true;
    await drafts.settled();
    await outbox.moves.settled();
    const { records, isComplete } = await storage.readAll(accountSlot);
    isReadInFull = isComplete;
    const unknown = records.filter(({ nonce }) => !everKnown.has(logicalNonceOf(nonce)));
    const ended = records.filter((record) => !unknown.includes(record) && !findSend(outbox, record.nonce));
    await Promise.all(ended.map(removeEnded));
    const areOwn = await Promise.all(unknown.map(({ nonce }) => holds.takeIfFree(logicalNonceOf(nonce))));
    for (const [index, listed] of unknown.entries()) {
      if (lifetime.aborted) break;
      const logical = logicalNonceOf(listed.nonce);
      if (!areOwn[index]) {
        if (everKnown.has(logical)) continue;
        noteKnown(logical);
        followed.follow(listed);
        continue;
      }
      // The window that had it may have delivered it since, or given it back.
      const record = await storage.read(accountSlot, logical).catch((error: unknown) => {
        captureError(error, { area: 'send-journal', level: 'warning' });
        isReadInFull = false;
        return null;
      });
      const send: OpenSend | null = record && {
        record,
        state: restoredState(record),
        lock: null,
        caller: null,
        isUnresolved: true,
      };
      if (send) {
        const dropped = dropDraftCopies(outbox, send);
        reportOutcome('send-journal', dropped);
        await Promise.allSettled([dropped]);
      }
      if (!send || everKnown.has(logical)) {
        holds.release(logical);
        continue;
      }
      noteKnown(logical);
      lastCreatedAtMs = Math.max(lastCreatedAtMs, send.record.createdAtMs);
      sends.set(logical, send);
      showSend(outbox, send);
    }
    if (lifetime.aborted) holds.releaseAll();
  };
  const restore = () => arrivals.run(readStored);

  return {
    resendFailed: (args: ResendArgs) => followed.withClaim(args.nonce, () => actions.resendFailed(args)),
    deleteFailed: (nonce: string) => followed.withClaim(nonce, () => actions.deleteFailed(nonce)),
    cancelQueued: actions.cancelQueued,
    accountSlot,
    sendPrompt,
    restore,
    resume() {
      if (isReadInFull) delivery.resume();
      else reportOutcome('send-journal', restore().finally(delivery.resume));
    },
    async noteStoredElsewhere(nonce: string) {
      const send = findSend(outbox, nonce);
      if (send) return followed.update(send);
      const logical = logicalNonceOf(nonce);
      await arrivals.run(async () => {
        if (everKnown.has(logical)) return;
        const record = await storage.read(accountSlot, logical);
        if (!record || lifetime.aborted || everKnown.has(logical)) return;
        noteKnown(logical);
        followed.follow(record);
      });
    },
    noteBegunElsewhere(nonce: string, record?: SendRecord) {
      if (!everKnown.has(nonce)) begunElsewhere.note(nonce, record);
    },
    noteEndedElsewhere: (nonce: string) => begunElsewhere.forget(logicalNonceOf(nonce)),
    noteWanted: followed.giveAway,
    async noteUnwanted(nonce: string) {
      if (findSend(outbox, nonce)?.lock !== 'elsewhere') await actions.cancelQueued(nonce);
    },
    noteWithdrawnElsewhere(nonce: string) {
      noteKnown(logicalNonceOf(nonce));
      const send = findSend(outbox, nonce);
      if (!send) return;
      noteWithdrawnElsewhere(outbox, send);
      delivery.deliver(send.record.input.agentId);
    },
    noteEchoed(nonce: string) {
      const send = findSend(outbox, nonce);
      if (!send) return;
      // The record is the other window's, or this one's once that closes.
      if (send.lock === 'elsewhere') return closeSend(outbox, send);
      noteEchoed(outbox, send);
      // Its successor needn't sit out the delay. Not from here, though: the transcript is in the middle of a change.
      queueMicrotask(() => delivery.deliver(send.record.input.agentId));
    },
  };
}
