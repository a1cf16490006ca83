import type { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { composerPlaceOf, isNeverStored, slotKeyOf } from './drafts/slotKeys.ts';
import {
  advance,
  closeSend,
  findSend,
  hideSend,
  isOpen,
  type OpenSend,
  type Outbox,
  recordOf,
  releaseCaller,
  removeRecord,
  type ReturnedPrompt,
  sendKeyOf,
  showSend,
  storeStep,
} from './outbox.ts';
import { endingOfRefusal, queuedEndings, reportQueuedEnding } from './queuedReports.ts';
import { draftSlotKeyOf } from './sendFormats.ts';
import { isCommitted, type PromptRecord } from './sendRecord.ts';
import { mayHaveArrived } from './sendState.ts';

/** A slot that isn't stored can't be the only home of a prompt. */
function homeOf({ accountSlot }: Outbox, record: PromptRecord) {
  const slotKey = draftSlotKeyOf(record);
  return { accountSlot, slotKey: isNeverStored(slotKey) ? record.input.agentId : slotKey };
}

const consumedIdsOf = ({ consumedDraftId: draftId, consumedDraftContentId: contentId }: PromptRecord) =>
  draftId === undefined ? undefined : { draftId, contentId };

/** Removes the prompt from the drafts, since a prompt in the journal is in no composer. */
export async function dropDraftCopies(outbox: Outbox, { record, state }: OpenSend): Promise<void> {
  const { accountSlot, drafts, leftPrompts } = outbox;
  const { sessionId } = sendKeyOf(record);
  const { writtenIn } = record;
  await Promise.all([
    leftPrompts.drop(accountSlot, logicalNonceOf(record.nonce)),
    writtenIn &&
      drafts.dropCopies({ accountSlot, slotKey: writtenIn.slotKey }, { consumed: writtenIn, sessionId }),
    drafts.dropCopies(homeOf(outbox, record), {
      consumed: consumedIdsOf(record),
      sessionId,
      ...(state.kind === 'failed' && { recovery: record.draftRecovery }),
    }),
  ]);
}

export function noteEchoed(outbox: Outbox, send: OpenSend): void {
  releaseCaller(send);
  reportQueuedEnding(outbox, send, queuedEndings.delivered);
  outbox.onResolved({ nonce: send.record.nonce, outcome: 'accepted' });
  outbox.attachments.discard(send.record.attachments);
  closeSend(outbox, send);
  reportOutcome(
    'send-journal',
    outbox.moves.run(() => removeRecord(outbox, send.record)),
  );
}

/** The row goes only when the record has: else the prompt would be back after the next start. */
export async function discard(outbox: Outbox, send: OpenSend): Promise<void> {
  await outbox.moves.run(() => removeRecord(outbox, send.record));
  closeSend(outbox, send);
  hideSend(outbox, send);
  outbox.tellWindows('withdrawn', send.record.nonce);
}

/** The other window has removed the record, but this one may have written it again since. */
export function noteWithdrawnElsewhere(outbox: Outbox, send: OpenSend): void {
  releaseCaller(send);
  closeSend(outbox, send);
  hideSend(outbox, send);
  outbox.onResolved({ nonce: send.record.nonce, outcome: 'deleted' });
  reportOutcome(
    'send-journal',
    outbox.moves.run(() => removeRecord(outbox, send.record)),
  );
}

/**
 * Moves a prompt back to its composer in three writes: the record is marked as failed, so that no later page sends
 * it; the draft is stored; the record goes. After a crash or a failed write between them, it is a failed row. Null when
 * the send has ended meanwhile: while the first write hung, another window may have delivered it.
 */
export async function handBack(
  outbox: Outbox,
  send: OpenSend,
  failureCode: string,
): Promise<ReturnedPrompt | null> {
  const { record } = send;
  const home = homeOf(outbox, record);
  const isBack = await outbox.moves.run(async () => {
    await storeStep(outbox, send, { event: { kind: 'refused', atMs: outbox.clock.now(), failureCode } });
    // The send has ended meanwhile, and what ended it removes the record.
    if (findSend(outbox, record.nonce) !== send) return false;
    try {
      const isRefused = failureCode !== failureCodes.superseded;
      await outbox.drafts.giveBack(home, record.draftRecovery, consumedIdsOf(record), { isRefused });
      hideSend(outbox, send);
      await removeRecord(outbox, record);
      return true;
    } catch (error) {
      // The record may have gone all the same. The draft is the only copy until it is back.
      const kept = outbox.storage.write(outbox.accountSlot, recordOf(send));
      reportOutcome(
        'send-journal',
        kept.then(() => dropDraftCopies(outbox, send)),
      );
      showSend(outbox, send);
      throw error;
    }
  });
  if (!isBack) return null;
  closeSend(outbox, send);
  outbox.tellWindows('withdrawn', record.nonce);
  return { agentId: record.input.agentId, parkedSlotKey: home.slotKey, draft: record.draftRecovery };
}

/** For a prompt that the user has cancelled, and that the box doesn't have. */
export async function takeBack(outbox: Outbox, send: OpenSend): Promise<void> {
  if (!(await handBack(outbox, send, failureCodes.superseded))) return;
  releaseCaller(send);
  reportQueuedEnding(outbox, send, queuedEndings.superseded);
  outbox.onResolved({ nonce: send.record.nonce, outcome: 'deleted' });
}

function markFailed(outbox: Outbox, send: OpenSend, failureCode: string): void {
  if (!isOpen(outbox, send)) return;
  advance(outbox, send, { kind: 'refused', atMs: outbox.clock.now(), failureCode });
  showSend(outbox, send);
}

/** Decides where a refused prompt goes. It is always in one place only. */
function fateOf({ record, state, caller }: OpenSend, failureCode: string): 'row' | 'composer' | 'caller' {
  if (mayHaveArrived(state) || caller?.isResend || failureCode === failureCodes.taskUnavailable) return 'row';
  if (caller) return record.draftSlotKey === undefined ? 'caller' : 'composer';
  return failureCode === failureCodes.unavailable || !isCommitted(record) ? 'composer' : 'row';
}

export async function noteRefused(outbox: Outbox, send: OpenSend, error: ClientError): Promise<void> {
  const failureCode = error.failure.code;
  const { caller, record } = send;
  const { agentId } = record.input;
  const fate = fateOf(send, failureCode);
  send.caller = null;
  const ending = endingOfRefusal(failureCode);
  reportQueuedEnding(outbox, send, ending);
  outbox.onResolved({
    nonce: record.nonce,
    outcome: 'failed',
    failure: error.failure,
    registryCode: ending.cause,
  });
  if (failureCode === failureCodes.agentWithoutAccess) outbox.onNoAccess(agentId);
  let returned: ReturnedPrompt | null = null;
  try {
    if (fate === 'row') markFailed(outbox, send, failureCode);
    else if (fate === 'caller') await discard(outbox, send);
    else {
      returned = await handBack(outbox, send, failureCode);
      if (!returned) return caller?.resolve();
    }
  } catch (unwritten) {
    captureError(unwritten, { area: 'send-journal' });
    markFailed(outbox, send, failureCode);
  }
  if (!caller && (returned || isOpen(outbox, send)) && !outbox.lifetime.aborted)
    outbox.onRefused({
      chatKey: slotKeyOf(composerPlaceOf(agentId, sendKeyOf(record).sessionId)),
      failureCode,
      reason: error.message,
      returned,
    });
  if (fate !== 'caller' && !outbox.lifetime.aborted)
    outbox.onWordsReturned({ agentId, words: record.draftRecovery.prompt });
  // The failed row says it all, so the caller gets no error.
  if (failureCode === failureCodes.taskUnavailable && !caller?.isResend) caller?.resolve();
  else caller?.reject(error);
}
