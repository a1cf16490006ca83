import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import { isBoxParked } from '../box/boxAccess.ts';
import { nextNonceOf } from '../transcript/nonces.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal, isUnanswered, isUnconnected, wasNeverSent } from '../transport/failures.ts';
import { askBox, noteAccepted } from './acceptance.ts';
import { commitFiles } from './commitFiles.ts';
import { noteRefused, takeBack } from './endings.ts';
import { advance, isOpen, type OpenSend, type Outbox, showSend, storeStep } from './outbox.ts';
import { sendPromptRequestOf } from './sendFormats.ts';
import { isCommitted } from './sendRecord.ts';
import { isUnwanted, mayHaveArrived } from './sendState.ts';

export type Attempt =
  /** Accepted, refused or gone: the Bot's next send may follow. */
  | 'ended'
  /** The port changed under it. It is no failure of the send. */
  | 'no-port'
  | 'offline'
  | 'unanswered'
  /** The box answers, and can't tell whether it has the send. */
  | 'undecidable'
  | 'upload-failed';

const isWithoutPort = (error: ClientError) =>
  wasNeverSent(error) || error.failure.code === failureCodes.accountChanged;

/** One attempt. A send that may have arrived goes out only after the box has said that it hasn't. */
export async function flushSend(outbox: Outbox, send: OpenSend): Promise<Attempt> {
  try {
    if (mayHaveArrived(send.state)) {
      const answer = await askBox(outbox, send);
      if (!isOpen(outbox, send)) return 'ended';
      if (answer.kind === 'unknown') return 'undecidable';
      if (answer.kind === 'held') {
        noteAccepted(outbox, send, answer);
        return 'ended';
      }
      // Otherwise the nonce stays: should the earlier attempt still be on its way, the box takes only one.
      if (answer.isNonceSpent && !isUnwanted(send.state)) await takeNextNonce(outbox, send);
    }
    if (isUnwanted(send.state)) {
      await takeBack(outbox, send);
      return 'ended';
    }
    if (!isCommitted(send.record)) {
      const commit = await commitFiles(outbox, send);
      if (!isOpen(outbox, send)) return 'ended';
      if (commit.kind === 'try-later') return outbox.isOffline() ? 'offline' : 'upload-failed';
      if (commit.kind === 'refused') {
        await noteRefused(outbox, send, hostRefusal(commit.failureCode));
        return 'ended';
      }
    }
    return isOpen(outbox, send) ? await post(outbox, send) : 'ended';
  } catch (error) {
    if (!isOpen(outbox, send)) return 'ended';
    if (!(error instanceof ClientError)) throw error;
    // A refused question, or a write that failed, says nothing about the prompt.
    if (isWithoutPort(error)) return 'no-port';
    return hasNotLeft(error) || outbox.isOffline() ? 'offline' : 'unanswered';
  }
}

async function takeNextNonce(outbox: Outbox, send: OpenSend): Promise<void> {
  const { nonce, priorNonces, firstSentAtMs, priorFirstSentAtMs = firstSentAtMs } = send.record;
  const facts = {
    nonce: nextNonceOf(nonce),
    priorNonces: [...priorNonces, nonce],
    priorFirstSentAtMs,
    firstSentAtMs: undefined,
  };
  await storeStep(outbox, send, { facts });
  if (isOpen(outbox, send)) showSend(outbox, send);
}

/** No connection came about, or the app holds its calls back while it lets the box sleep. */
const hasNotLeft = (error: ClientError) =>
  isWithoutPort(error) || isUnconnected(error) || isBoxParked(error.failure);

async function post(outbox: Outbox, send: OpenSend): Promise<Attempt> {
  const { source, clock, accountSlot } = outbox;
  if (send.record.isUnsent) {
    // After a crash, the next page must know that it may have left. Without room to say so, it still goes out.
    await storeStep(outbox, send, { facts: { isUnsent: undefined } }).catch((error: unknown) =>
      captureError(error, { area: 'send-journal', level: 'warning' }),
    );
    if (!isOpen(outbox, send)) return 'ended';
  }
  const { record } = send;
  const cameBack = { kind: 'came-back', mayHaveArrived: mayHaveArrived(send.state) } as const;
  const postedAtMs = clock.now();
  const { firstSentAtMs = postedAtMs, firstFlushAtMs = postedAtMs } = record;
  const language = outbox.language();
  send.record = { ...record, firstSentAtMs, isUnsent: undefined };
  advance(outbox, send, { kind: 'posted' });
  try {
    await source.sendPrompt(
      { ...sendPromptRequestOf(send.record), ...(language && { language }) },
      { expectedAccountSlot: accountSlot },
    );
  } catch (error) {
    if (!(error instanceof ClientError) || !isOpen(outbox, send)) throw error;
    if (hasNotLeft(error)) {
      const isUnsent = !cameBack.mayHaveArrived || undefined;
      advance(outbox, send, cameBack, { firstSentAtMs: record.firstSentAtMs, isUnsent });
      throw error;
    }
    if (isUnanswered(error)) throw error;
    send.record = { ...send.record, firstFlushAtMs };
    // A refused attempt has left nothing behind, but for one whose nonce was taken by another prompt.
    if (error.failure.code !== failureCodes.nonceMismatch) advance(outbox, send, cameBack);
    await noteRefused(outbox, send, error);
    return 'ended';
  }
  if (!isOpen(outbox, send)) return 'ended';
  send.record = { ...send.record, firstFlushAtMs };
  noteAccepted(outbox, send);
  return 'ended';
}
