import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { GroupChatLine, GroupChatLog } from '../../../contracts/host/texting.ts';
import {
  type ConfirmOrvoBotMessagingPhoneCodeResponse,
  type GetOrvoBotMessagingGroupChatLogResponse,
  OrvoBotMessagingGroupChatAuthor as Author,
  OrvoBotMessagingGroupChatLogState as LogState,
  OrvoBotMessagingGroupLeaveOutcome as Leaving,
  OrvoBotMessagingPhoneCodeConfirmOutcome as Confirming,
  OrvoBotMessagingPhoneCodeSendOutcome as Sending,
  type SendOrvoBotMessagingPhoneCodeResponse,
} from '../../../proto/duzaziru/v1/texting_pb.js';

// None of these fails on a value that only a newer backend knows.

const AUTHORS = new Map<Author, GroupChatLine['author']>([
  [Author.HOST, 'host'],
  [Author.MEMBER, 'member'],
  [Author.BOT, 'bot'],
]);

export function groupChatLogOf(reply: GetOrvoBotMessagingGroupChatLogResponse): GroupChatLog {
  if (reply.state === LogState.ENDED) return { kind: 'ended', stillInChat: reply.stillInChat };
  if (reply.state === LogState.HOST_LEFT) return { kind: 'host_left' };
  if (reply.state !== LogState.SHOWN) return { kind: 'unavailable' };
  const lines: GroupChatLine[] = [];
  for (const { member, text, attachments, pending, omittedBefore, timestampMs, ...line } of reply.lines) {
    const author = AUTHORS.get(line.author);
    // Better no log than one that puts words into the wrong mouth, or hides that they were said.
    if (!author) return { kind: 'unavailable' };
    lines.push({
      author,
      text,
      attachments,
      pending,
      omittedBefore,
      ...(member && { member }),
      ...(timestampMs > 0n && { timestampMs: Number(timestampMs) }),
    });
  }
  return { kind: 'shown', lines };
}

type LeaveOutcome = ResultOf<'leaveOrvoBotMessagingGroup'>;

const LEAVING = new Map<Leaving, LeaveOutcome>([
  [Leaving.LEFT, 'left'],
  [Leaving.NOT_IN_GROUP, 'not_in_group'],
  [Leaving.TOO_SMALL, 'too_small'],
  [Leaving.MUTED, 'muted'],
  [Leaving.UNSUPPORTED, 'unsupported'],
  [Leaving.UNAVAILABLE, 'unavailable'],
]);

export const leaveOutcomeOf = (outcome: Leaving): LeaveOutcome => LEAVING.get(outcome) ?? 'failed';

export function codeSentOf(
  reply: SendOrvoBotMessagingPhoneCodeResponse,
): ResultOf<'sendOrvoBotMessagingPhoneCode'> {
  const { codeId, maskedAddress, lineNumber, retryAfterMs } = reply;
  switch (reply.outcome) {
    case Sending.SENT: {
      const times = { expiresAtMs: Number(reply.expiresAtMs), resendAfterMs: Number(reply.resendAfterMs) };
      return { kind: 'sent', codeId, maskedAddress, lineNumber, ...times };
    }
    case Sending.ALREADY_LINKED:
      return { kind: 'already_linked', maskedAddress };
    case Sending.RATE_LIMITED:
      return { kind: 'rate_limited', retryAfterMs: retryAfterMs > 0n ? Number(retryAfterMs) : null };
    case Sending.SEND_FAILED:
      return { kind: 'send_failed', lineNumber: lineNumber || null };
    case Sending.NO_LINE:
      return { kind: 'no_line' };
    case Sending.INVALID_ADDRESS:
      return { kind: 'invalid_address' };
    default:
      return { kind: 'unknown' };
  }
}

type CodeConfirmed = ResultOf<'confirmOrvoBotMessagingPhoneCode'>;

const CONFIRM_FAILURES = new Map<Confirming, Exclude<CodeConfirmed['kind'], 'linked' | 'wrong_code'>>([
  [Confirming.EXPIRED, 'expired'],
  [Confirming.TOO_MANY_TRIES, 'too_many_tries'],
  [Confirming.NEEDS_MOVE_CONFIRM, 'needs_move_confirm'],
  [Confirming.LINK_FAILED, 'link_failed'],
  [Confirming.LINKED_TO_ANOTHER_ACCOUNT, 'linked_elsewhere'],
  [Confirming.RATE_LIMITED, 'rate_limited'],
]);

export function codeConfirmedOf(reply: ConfirmOrvoBotMessagingPhoneCodeResponse): CodeConfirmed {
  const { outcome, arrivedAsSms, lineNumber, triesLeft } = reply;
  if (outcome === Confirming.LINKED) return { kind: 'linked', arrivedAsSms, lineNumber: lineNumber || null };
  if (outcome === Confirming.WRONG_CODE) return { kind: 'wrong_code', triesLeft };
  return { kind: CONFIRM_FAILURES.get(outcome) ?? 'unknown' };
}
