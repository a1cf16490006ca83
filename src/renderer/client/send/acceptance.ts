import type { PromptAcceptance } from '../../../contracts/coordinator/methods/sending.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { advance, isOpen, type OpenSend, type Outbox, releaseCaller, sendKeyOf, showSend } from './outbox.ts';
import { queuedEndings, reportQueuedEnding } from './queuedReports.ts';
import type { PromptRecord } from './sendRecord.ts';
import { storedStateOf } from './sendState.ts';

export type BoxAnswer =
  | { kind: 'held'; nonce: string; acceptance: PromptAcceptance }
  /** `isNonceSpent`: under its present nonce it would be rejected for ever. */
  | { kind: 'absent'; isNonceSpent: boolean }
  | { kind: 'unknown' };

const ACK_WINDOW_MS = 30_000;

/** Whether the box has the send, under its nonce or an earlier one. Fails when the box can't be asked. */
export async function askBox(outbox: Outbox, send: OpenSend): Promise<BoxAnswer> {
  const { record } = send;
  let isNonceSpent = false;
  let answer: BoxAnswer | undefined;
  for (const nonce of [...record.priorNonces, record.nonce].toReversed()) {
    const status = await askAbout(outbox, record, nonce);
    if (status.outcome === 'unknown-durability') answer = { kind: 'unknown' };
    if (status.outcome !== 'found') continue;
    if (status.record.status === 'rejected') isNonceSpent ||= nonce === record.nonce;
    else return noteResolution(outbox, send, { kind: 'held', nonce, acceptance: status.record });
  }
  return noteResolution(outbox, send, answer ?? { kind: 'absent', isNonceSpent });
}

async function askAbout({ source, accountSlot }: Outbox, record: PromptRecord, clientNonce: string) {
  const { agentId, sessionId, taskId } = record.input;
  const firstSentAtMs =
    (clientNonce === record.nonce ? record.firstSentAtMs : record.priorFirstSentAtMs) ?? record.createdAtMs;
  try {
    return await source.promptAcceptanceStatus(
      withoutAbsent({
        accountSlot,
        clientNonce,
        agentId,
        sessionId: sessionId || undefined,
        taskId,
        firstSentAtMs,
      }),
      { expectedAccountSlot: accountSlot },
    );
  } catch (error) {
    // A box that can't tell one send from another hasn't kept this one.
    if (error instanceof ClientError && error.failure.code === failureCodes.unavailable)
      return { outcome: 'not-found' } as const;
    throw error;
  }
}

function noteResolution(outbox: Outbox, send: OpenSend, answer: BoxAnswer): BoxAnswer {
  if (!send.isUnresolved || !isOpen(outbox, send)) return answer;
  send.isUnresolved = false;
  outbox.onRestoreResolution({
    outcome: ({ held: 'retired', absent: 'not-found', unknown: 'uncertain' } as const)[answer.kind],
    phase: storedStateOf(send.state).phase,
    ageMs: Math.max(0, outbox.clock.now() - send.record.createdAtMs),
    recordCount: outbox.sends.size,
  });
  return answer;
}

/** The box has the send. Its record stays until the transcript shows it. */
export function noteAccepted(
  outbox: Outbox,
  send: OpenSend,
  held?: Extract<BoxAnswer, { kind: 'held' }>,
): void {
  const { record } = send;
  const earlier = held ? record.priorNonces.indexOf(held.nonce) : -1;
  const arrived = held &&
    earlier >= 0 && {
      nonce: held.nonce,
      priorNonces: record.priorNonces.slice(0, earlier),
      firstSentAtMs: record.priorFirstSentAtMs,
    };
  advance(outbox, send, { kind: 'accepted' }, arrived || undefined);
  releaseCaller(send);
  reportQueuedEnding(outbox, send, queuedEndings.delivered);
  outbox.onResolved({ nonce: record.nonce, outcome: 'accepted' });
  awaitEcho(outbox, send);
  const key = sendKeyOf(send.record);
  const isEchoed = Boolean(held?.acceptance.echoEntryId);
  outbox.transcript.confirmOptimistic(key, { isEchoed });
  if (isEchoed) outbox.transcript.refresh(key.agentId, key);
}

export function tellUndelivered(outbox: Outbox, send: OpenSend): void {
  reportQueuedEnding(outbox, send, queuedEndings.expired);
  outbox.onUndelivered?.(send.record.nonce);
  showSend(outbox, send);
}

function awaitEcho(outbox: Outbox, send: OpenSend): void {
  send.ackWindow?.dispose();
  const window = createDelayPolicy({ name: 'send-ack-window', delayMs: ACK_WINDOW_MS, clock: outbox.clock });
  send.ackWindow = window.arm(() => reportOutcome('send-journal', checkAccepted(outbox, send)));
}

/**
 * Asks about an accepted send whose echo hasn't come. If the box no longer knows it, the send may be lost, or only the
 * box's note of it. So it never goes out again by itself: the user decides.
 */
export async function checkAccepted(outbox: Outbox, send: OpenSend): Promise<void> {
  const isAwaited = () =>
    isOpen(outbox, send) && ['accepted', 'missing'].includes(send.state.kind) && !send.lock;
  if (!isAwaited()) return;
  const answer = await askBox(outbox, send).catch((error: unknown) => {
    if (!(error instanceof ClientError)) throw error;
  });
  if (!isAwaited()) return;
  if (!answer) return awaitEcho(outbox, send);
  if (answer.kind === 'held' && answer.acceptance.status !== 'pending')
    return noteAccepted(outbox, send, answer);
  const isResendWithheld = answer.kind === 'held';
  if (isResendWithheld) awaitEcho(outbox, send);
  advance(outbox, send, { kind: 'missed', isResendWithheld });
  tellUndelivered(outbox, send);
  outbox.transcript.refresh(send.record.input.agentId, sendKeyOf(send.record));
}
