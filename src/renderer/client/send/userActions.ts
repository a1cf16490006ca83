import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { askBox } from './acceptance.ts';
import type { Delivery } from './delivery.ts';
import { discard, takeBack } from './endings.ts';
import { advance, findSend, isOpen, type OpenSend, type Outbox, showSend, storeStep } from './outbox.ts';
import { type ResendArgs, receiptOf } from './sendArgs.ts';
import { isCommitted } from './sendRecord.ts';
import { isStuck, mayHaveArrived } from './sendState.ts';

export interface UserActions {
  /** Settles like a new send. A refusal leaves the row, as failed. */
  resendFailed(args: ResendArgs): Promise<void>;
  deleteFailed(nonce: string): Promise<void>;
  /** Brings the prompt back to its composer: at once, or when the box can say that it doesn't have it. */
  cancelQueued(nonce: string): Promise<void>;
}

/** What the user can do about a send that hasn't arrived. */
export function createUserActions(outbox: Outbox, delivery: Delivery): UserActions {
  const holding = async <T>(send: OpenSend, act: () => Promise<T>): Promise<T> => {
    send.lock = 'user';
    try {
      return await act();
    } finally {
      send.lock = null;
      delivery.deliver(send.record.input.agentId);
    }
  };
  const noteUnwanted = (send: OpenSend) => {
    advance(outbox, send, { kind: 'unwanted' });
    showSend(outbox, send);
  };
  const isKnownAbsent = async (send: OpenSend) => {
    const answer = await askBox(outbox, send).catch((error: unknown) => {
      if (!(error instanceof ClientError)) throw error;
      captureError(error, { area: 'send-cancel', level: 'warning' });
    });
    if ((!answer || answer.kind === 'unknown') && isOpen(outbox, send)) noteUnwanted(send);
    return answer?.kind === 'absent';
  };

  return {
    async resendFailed({ nonce, trace, onJournaled }) {
      const send = findSend(outbox, nonce);
      if (!send || send.lock || !isStuck(send.state)) return;
      const caller = { ...Promise.withResolvers<void>(), isResend: true };
      await holding(send, async () => {
        const resent = {
          kind: 'resent',
          atMs: outbox.clock.now(),
          // The box may have noted its refusal under this nonce.
          mayHaveArrived: isCommitted(send.record),
        } as const;
        await storeStep(outbox, send, { event: resent, facts: { trace, firstFlushAtMs: undefined } });
        if (!isOpen(outbox, send)) return caller.resolve();
        send.ackWindow?.dispose();
        send.caller = caller;
        send.isAgentRunningAtStart ||= outbox.isAgentRunning(send.record.input.agentId);
        showSend(outbox, send);
        onJournaled?.(receiptOf(send.record));
      });
      await caller.promise;
    },

    async deleteFailed(nonce) {
      const send = findSend(outbox, nonce);
      if (!send || send.lock === 'user' || !isStuck(send.state)) return;
      await holding(send, async () => {
        // An attempt in the background finds that its send is no longer the open one, and stops.
        const stopped = { ...send };
        outbox.sends.set(logicalNonceOf(nonce), stopped);
        try {
          await discard(outbox, stopped);
        } finally {
          stopped.lock = null;
        }
        outbox.attachments.discard(stopped.record.attachments);
        outbox.onResolved({ nonce, outcome: 'deleted' });
      });
    },

    async cancelQueued(nonce) {
      const send = findSend(outbox, nonce);
      if (!send || send.lock === 'user' || send.state.kind === 'failed') return;
      if (send.lock === 'elsewhere') return outbox.tellWindows('unwanted', nonce);
      // The attempt may bring it to the box. If it doesn't, the next one begins by giving it back.
      if (send.lock === 'attempt' && !send.upload) return noteUnwanted(send);
      await holding(send, async () => {
        // An attempt that is still uploading has sent nothing yet, and gives way.
        send.upload?.abort();
        if (mayHaveArrived(send.state) && !(await isKnownAbsent(send))) return;
        if (isOpen(outbox, send)) await takeBack(outbox, send);
      });
    },
  };
}
