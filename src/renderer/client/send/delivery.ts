import type { Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal } from '../transport/failures.ts';
import { checkAccepted, tellUndelivered } from './acceptance.ts';
import { noteRefused, takeBack } from './endings.ts';
import { type Attempt, flushSend } from './flush.ts';
import { advance, isOpen, type OpenSend, type Outbox, releaseCaller, showSend } from './outbox.ts';
import { isBudgetSpent, isInLine, isUnwanted, mayHaveArrived } from './sendState.ts';

/** How long a prompt waits for those of other windows. An attempt takes less, unless the box has to wake. */
const OTHER_WINDOWS_MS = 30_000;
const LOOK_MS = 250;

/** Brings an account's prompts to their Bots: for each Bot one after the other, in the order written. */
export interface Delivery {
  deliver(agentId: string): void;
  /** The way may be open again: tries at once whatever waits, and asks about what was accepted. */
  resume(): void;
}

/** It left while the way was open, so its row doesn't say that it waits to be sent. */
const isUnderWay = ({ state, record }: OpenSend) => mayHaveArrived(state) && record.queuedAtMs === undefined;

export interface OtherWindows {
  /** Whether another window is about to store a prompt, for any Bot. */
  isBegun(): boolean;
  /** Stores those prompts from here. */
  storeBegun(): Promise<void>;
  /** Delivers from here what another window holds. That one may do so too. */
  takeUp(send: OpenSend): Promise<void>;
}

export function createDelivery(
  outbox: Outbox,
  isConnected: () => boolean,
  otherWindows: OtherWindows,
): Delivery {
  const { clock, lifetime } = outbox;
  const retries = createRetryPolicy({
    name: 'send-journal-retry',
    mode: 'until-signal',
    initialDelayMs: 1_000,
    maxDelayMs: 30_000,
    jitter: 'equal',
    clock,
  });
  const nextLook = createDelayPolicy({ name: 'send-other-windows', delayMs: LOOK_MS, clock });
  const waits = new Map<string, Handle>();
  const busy = new Set<string>();
  /** Failed attempts of each Bot since its last send that got through. */
  const setbacks = new Map<string, number>();

  const lineOf = (agentId: string) =>
    [...outbox.sends.values()]
      .filter(
        ({ record, state, lock }) =>
          record.input.agentId === agentId && isInLine(state) && lock !== 'elsewhere',
      )
      .sort((a, b) => a.record.createdAtMs - b.record.createdAtMs);

  /** Older prompts that other windows have yet to bring to the Bot. */
  const earlierElsewhere = ({ record: { input, createdAtMs } }: OpenSend) =>
    [...outbox.sends.values()].filter(
      ({ record, state, lock }) =>
        lock === 'elsewhere' &&
        isInLine(state) &&
        record.input.agentId === input.agentId &&
        record.createdAtMs < createdAtMs,
    );
  /** What another window is just storing may be for the same Bot. */
  const mustWait = (send: OpenSend) =>
    send.record.waitsForOtherWindows && (otherWindows.isBegun() || earlierElsewhere(send).length > 0);
  /** What they don't get out in time goes out from here too, before the send that waits for it. */
  const letOthersPass = async (send: OpenSend) => {
    const { agentId } = send.record.input;
    const now = clock.monotonicNow();
    send.waitsSinceMs ??= now;
    if (now - send.waitsSinceMs < OTHER_WINDOWS_MS) {
      if (outbox.isOffline()) lineOf(agentId).forEach(holdBack);
      const look = nextLook.arm(() => deliver(agentId));
      return void waits.set(agentId, look);
    }
    // Should such a window go on after all, the box still takes each prompt once, by its nonce.
    if (otherWindows.isBegun())
      await otherWindows
        .storeBegun()
        .catch((error: unknown) => captureError(error, { area: 'send-journal', level: 'warning' }));
    await Promise.all(earlierElsewhere(send).map(otherWindows.takeUp));
    send.record = { ...send.record, waitsForOtherWindows: undefined };
  };

  const showQueued = (send: OpenSend) => {
    releaseCaller(send);
    if (send.state.kind !== 'under-way' || send.lock) return;
    const isFirstWait = send.record.queuedAtMs === undefined;
    const facts = { queuedAtMs: clock.now(), isUnsent: !mayHaveArrived(send.state) || undefined };
    advance(outbox, send, { kind: 'held-back' }, isFirstWait ? facts : undefined);
    showSend(outbox, send);
  };
  const holdBack = (send: OpenSend) => (isUnderWay(send) ? releaseCaller(send) : showQueued(send));

  const attempt = async (send: OpenSend): Promise<Attempt> => {
    // Offline, a row that switched to "sending" with every try would flicker.
    if (send.state.kind !== 'waiting' || !outbox.isOffline()) {
      advance(outbox, send, { kind: 'attempted', atMs: clock.now() });
      showSend(outbox, send);
    }
    send.lock = 'attempt';
    try {
      return await flushSend(outbox, send);
    } catch (error) {
      captureError(error, { area: 'send-journal' });
      return 'unanswered';
    } finally {
      if (send.lock === 'attempt') send.lock = null;
      send.onAttemptEnded?.();
      send.onAttemptEnded = undefined;
    }
  };

  /** Counts the failure. True when that has taken the send out of the line. */
  const spendBudget = async (send: OpenSend, failure: 'unanswered' | 'undecidable' | 'upload-failed') => {
    advance(outbox, send, { kind: failure });
    const isSpent = isBudgetSpent(send.state);
    if (isSpent && failure === 'upload-failed') {
      send.lock = 'user';
      await noteRefused(outbox, send, hostRefusal(failureCodes.attachmentUploadFailed));
      send.lock = null;
      return true;
    }
    releaseCaller(send);
    if (!isSpent) return false;
    tellUndelivered(outbox, send);
    return !isInLine(send.state);
  };

  /** The user has cancelled it during an attempt that has left nothing behind. */
  const giveUp = async (send: OpenSend) => {
    send.lock = 'user';
    try {
      await takeBack(outbox, send);
    } finally {
      send.lock = null;
    }
  };

  const deliverInOrder = async (agentId: string) => {
    for (let [send] = lineOf(agentId); send && !send.lock && !lifetime.aborted; [send] = lineOf(agentId)) {
      if (isUnwanted(send.state) && !mayHaveArrived(send.state)) {
        await giveUp(send);
        continue;
      }
      if (!isConnected()) return lineOf(agentId).forEach(holdBack);
      if (mustWait(send)) return letOthersPass(send);
      const removal = outbox.removalFrom(agentId);
      if (removal) {
        await removal;
        continue;
      }
      const beginsOffline = outbox.isOffline() && !mayHaveArrived(send.state);
      const outcome = await attempt(send);
      if (outcome === 'ended' || !isOpen(outbox, send)) {
        setbacks.delete(agentId);
        continue;
      }
      if (send.lock) return;
      if (isUnwanted(send.state) && !mayHaveArrived(send.state)) continue;
      if (outcome === 'no-port') holdBack(send);
      else if (outcome === 'offline' && (beginsOffline || !isUnderWay(send))) showQueued(send);
      else if (await spendBudget(send, outcome === 'offline' ? 'unanswered' : outcome)) continue;

      const count = (setbacks.get(agentId) ?? 0) + 1;
      setbacks.set(agentId, count);
      // The first failure is mostly a connection that had gone stale.
      if (count === 1) continue;
      lineOf(agentId).slice(1).forEach(holdBack);
      const wait = retries.schedule(count - 1, lifetime);
      waits.set(agentId, wait);
      return void wait.elapsed.then(
        () => deliver(agentId),
        () => {},
      );
    }
  };

  function deliver(agentId: string) {
    if (busy.has(agentId) || lifetime.aborted) return;
    waits.get(agentId)?.dispose();
    waits.delete(agentId);
    busy.add(agentId);
    reportOutcome('send-journal', deliverUntilIdle(agentId));
  }
  async function deliverUntilIdle(agentId: string) {
    try {
      await deliverInOrder(agentId);
    } finally {
      busy.delete(agentId);
    }
    // A send that came, or a port that opened, while the loop was ending.
    const [next] = lineOf(agentId);
    if (next && !next.lock && !waits.has(agentId) && (isConnected() || next.caller)) deliver(agentId);
  }

  return {
    deliver,
    resume() {
      const sends = [...outbox.sends.values()];
      setbacks.clear();
      for (const send of sends) {
        if (send.lock === 'elsewhere') continue;
        advance(outbox, send, { kind: 'way-opened' });
        if (isConnected()) reportOutcome('send-journal', checkAccepted(outbox, send));
      }
      for (const agentId of new Set(sends.map(({ record }) => record.input.agentId))) deliver(agentId);
    },
  };
}
