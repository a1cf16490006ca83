import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { TurnFailureCode, TurnFailureRecord } from '../../../contracts/coordinator/turnFailureRecord.ts';
import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { chatKeyOf } from '../../client/entries/entryThreads.ts';
import { type FailedTurn, turnTrayId } from '../../client/notices/trays.ts';
import { isUserMessage } from './blockedMessageText.ts';
import { text } from './messages.ts';
import type { Tray, TrayAction } from './tray.ts';

export interface TrayChat {
  /** The Bot is somebody else's. */
  isTeammateBot: boolean;
  canStartFresh: boolean;
  sessionId: string;
  /** A roll-back would take a prompt of another chat. */
  rollsBackAnother?: boolean;
}

const finalCodes: readonly TurnFailureCode[] = [
  'provider_content_blocked',
  'inference_hook_blocked',
  'model_region_unsupported',
  'unpaid_invoice',
];

function turnFailureDetail(
  { say }: Texts,
  { code, summary, account }: TurnFailureRecord,
  isTeammateBot: boolean,
): string {
  switch (code) {
    case 'internal':
      return say(text.opaqueFailure);
    case 'timeout':
      return say(text.timedOut);
    case 'rate_limit':
      return say(text.rateLimited);
    case 'usage_limit':
      if (account === 'team_service_account') return summary || say(text.serviceAccountLimit);
      return say(isTeammateBot && account === 'owner' ? text.ownerLimit : text.ownLimit);
    case 'team_policy_unavailable':
      return summary || say(text.policyUnavailable);
    case 'unpaid_invoice':
      return say(text.unpaidInvoice);
    case 'box_updating':
      return summary || say(text.boxUpdating);
    case 'inference_hook_blocked':
    case 'inference_hook_unavailable':
    case 'model_region_unsupported':
    case 'provider_content_blocked':
    case 'unknown':
      return summary;
    default:
      return unreachable(code);
  }
}

/**
 * A failure shows in the chat of its prompt or, while that isn't known, in the chat where the user last wrote before
 * it. If the only way out is to begin the whole conversation anew, it shows in the main chat.
 */
export function chatOfFailure(
  { sessionId, failedAtMs, rollBackFromSeq, chatKey, ...failure }: FailedTurn,
  entriesNow: () => readonly TranscriptEntry[],
): string {
  if (onlyStartsFresh(failure)) return sessionId;
  if (chatKey !== undefined) return chatKey;
  const entries = entriesNow();
  const prompt =
    entries.find(({ seq }) => seq !== undefined && seq === rollBackFromSeq) ??
    entries.findLast((entry) => isUserMessage(entry) && (entry.timestampMs ?? 0) <= failedAtMs);
  return prompt ? chatKeyOf(sessionId, prompt) : sessionId;
}

/** A roll-back takes the last prompt without an answer, even if a later one than this stands in another chat. */
export function rollsBackOtherChat(
  { sessionId, rollBackFromSeq = -Infinity }: TurnFailureRecord,
  chatKey: string,
  entries: readonly TranscriptEntry[],
): boolean {
  const answered = new Set<string>();
  const last = entries.findLast((entry) => {
    const place = chatKeyOf(sessionId, entry);
    if (entry.kind === 'send-message') answered.add(place);
    return isUserMessage(entry) && !answered.has(place);
  });
  return (
    last !== undefined && chatKeyOf(sessionId, last) !== chatKey && (last.seq ?? Infinity) > rollBackFromSeq
  );
}

const onlyStartsFresh = ({ code, canRollBack }: Pick<TurnFailureRecord, 'code' | 'canRollBack'>) =>
  code === 'provider_content_blocked' && !canRollBack;

export function trayFromTurnFailure(texts: Texts, failure: TurnFailureRecord, chat: TrayChat): Tray {
  const { agentId, code, account, failedAtMs } = failure;
  const isOthersBill = account === 'team_service_account' || (chat.isTeammateBot && account === 'owner');
  // A denial about somebody else's bill speaks to whoever pays, and its buttons would upgrade the wrong account.
  const denial =
    isOthersBill && (code === 'usage_limit' || code === 'unpaid_invoice') ? undefined : failure.denial;
  const plainDetail = denial?.detail || turnFailureDetail(texts, failure, chat.isTeammateBot);
  const recovery = chat.canStartFresh ? recoveryActions(failure, chat) : [];
  const advice = recovery.length > 1 ? text.editOrReset : text.resetToGoOn;
  const actions = [...(denial?.actions ?? []), ...recovery];
  const errorKind = code === 'usage_limit' ? 'usage_limit' : denial?.detail && 'backend_message';
  return {
    kind: 'error',
    id: turnTrayId(failure),
    agentId,
    createdAt: failedAtMs,
    title: denial?.title ?? texts.say(text.botFailedToRespond),
    detail: recovery.some(({ kind }) => kind === 'start-fresh')
      ? texts.say(advice, { detail: plainDetail }).trim()
      : plainDetail,
    ...(errorKind && { errorKind }),
    ...(code === 'unpaid_invoice' && { isUnpaidInvoice: true }),
    ...(code === 'rate_limit' && { turnFailureCode: code }),
    ...(code === 'usage_limit' && isOthersBill && { usageLimit: { account } }),
    ...(finalCodes.includes(code) && { isFinal: true }),
    ...(denial?.hasDenyReason && { hasDenyReason: true }),
    ...withoutAbsent({
      usageLimitKind: denial?.usageLimitKind,
      unifiedMoreUsage: denial?.unifiedMoreUsage,
    }),
    ...(actions.length > 0 && { actions }),
  };
}

/** What is in the conversation makes every further turn fail, until it is taken out. */
function recoveryActions(
  failure: TurnFailureRecord,
  { sessionId, rollsBackAnother }: TrayChat,
): TrayAction[] {
  const startFresh: TrayAction = { kind: 'start-fresh', sessionId };
  if (!failure.canRollBack) return onlyStartsFresh(failure) ? [startFresh] : [];
  const fromSeq = failure.rollBackFromSeq;
  const rollBack: TrayAction = {
    kind: 'roll-back',
    sessionId,
    emphasis: 'primary',
    ...(fromSeq !== undefined && { fromSeq }),
  };
  return [
    ...(rollsBackAnother ? [] : [rollBack]),
    // From a thread, starting afresh would take the main chat and all other threads along.
    ...(taskOfSession(sessionId) === null ? [startFresh] : []),
  ];
}
