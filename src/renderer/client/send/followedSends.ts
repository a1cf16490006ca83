import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { dropDraftCopies } from './endings.ts';
import {
  findSend,
  isOpen,
  type OpenSend,
  type Outbox,
  releaseCaller,
  sendKeyOf,
  showSend,
} from './outbox.ts';
import type { SendRecord } from './sendRecord.ts';
import { restoredState } from './sendState.ts';

/** How long a window may take to give a send away. */
const CLAIM_PATIENCE_MS = 2000;

/**
 * Each open send is delivered by one window, which holds it. The others show it as it is stored, and wait for the
 * hold: whichever gets it delivers the send from then on. A window lets go when the send has ended, when it closes
 * itself, or when the user resends or deletes the send in another one, which needs it for that. Only when a later
 * prompt has waited for the send in vain does its window deliver it without the hold.
 */
export function createFollowedSends(outbox: Outbox, deliver: (agentId: string) => void) {
  const { accountSlot, sends, storage, holds, lifetime, clock } = outbox;
  const patience = createDelayPolicy({ name: 'send-claim', delayMs: CLAIM_PATIENCE_MS, clock });
  const claims = new Map<string, PromiseWithResolvers<void>>();

  const takeUp = async (send: OpenSend): Promise<void> => {
    const logical = logicalNonceOf(send.record.nonce);
    const record = await storage.read(accountSlot, logical).catch((error: unknown) => {
      captureError(error, { area: 'send-journal', level: 'warning' });
    });
    // It may have been taken up since, without the hold.
    if (lifetime.aborted || (isOpen(outbox, send) && send.lock !== 'elsewhere')) return;
    if (record === undefined) {
      // This window holds it now, so nobody else would try again.
      patience.arm(() => reportOutcome('send-journal', takeUp(send)));
      return;
    }
    if (!isOpen(outbox, send)) {
      // Its echo has come here, and the other window has gone before it could note that.
      if (record) {
        await Promise.allSettled([dropDraftCopies(outbox, send)]);
        await storage.remove(accountSlot, record);
      }
      return holds.release(logical);
    }
    if (record) {
      Object.assign(send, { record, state: restoredState(record), isUnresolved: true });
      await Promise.allSettled([dropDraftCopies(outbox, send)]);
      send.lock = null;
    } else {
      // It has ended there, and goes from here with its echo, or with the news that it was withdrawn.
      send.state = { kind: 'accepted' };
      outbox.transcript.confirmOptimistic(sendKeyOf(send.record), { isEchoed: true });
      holds.release(logical);
    }
    if (!send.lock && isOpen(outbox, send)) showSend(outbox, send);
    const claim = claims.get(logical);
    if (claim) claim.resolve();
    else deliver(send.record.input.agentId);
  };
  const wait = (send: OpenSend) =>
    holds.take(logicalNonceOf(send.record.nonce), () => reportOutcome('send-journal', takeUp(send)));

  return {
    /** Delivers the send from here. Without the hold, the other window may do so too. */
    takeUp,
    /** For a record that another window holds. */
    follow(record: SendRecord) {
      const send: OpenSend = { record, state: restoredState(record), lock: 'elsewhere', caller: null };
      sends.set(logicalNonceOf(record.nonce), send);
      showSend(outbox, send);
      wait(send);
    },
    /** The window that delivers the send has stored the send's new state. */
    async update(send: OpenSend) {
      const record = await storage.read(accountSlot, send.record.nonce);
      if (!record || send.lock !== 'elsewhere' || !isOpen(outbox, send)) return;
      Object.assign(send, { record, state: restoredState(record) });
      showSend(outbox, send);
    },
    /**
     * Carries out the user's action on a send in this window. Another window that holds the send gives it away once no
     * attempt is under way.
     */
    async withClaim<T>(nonce: string, act: () => Promise<T>): Promise<T> {
      const send = findSend(outbox, nonce);
      if (send?.lock !== 'elsewhere') return act();
      const logical = logicalNonceOf(nonce);
      const claim = Promise.withResolvers<void>();
      claims.set(logical, claim);
      outbox.tellWindows('wanted', nonce);
      const waiting = patience.arm(claim.resolve);
      await claim.promise;
      waiting.dispose();
      claims.delete(logical);
      try {
        return await act();
      } finally {
        deliver(send.record.input.agentId);
      }
    },
    giveAway,
  };

  /** Gives the send to another window that wants it, and then waits behind that one. */
  function giveAway(nonce: string): void {
    const send = findSend(outbox, nonce);
    if (!send || send.lock === 'user' || send.state.kind === 'accepted') return;
    if (send.lock === 'attempt' && !send.upload) {
      send.onAttemptEnded = () => giveAway(nonce);
      return;
    }
    send.upload?.abort();
    send.ackWindow?.dispose();
    releaseCaller(send);
    send.lock = 'elsewhere';
    holds.release(logicalNonceOf(nonce));
    wait(send);
  }
}
