import type { Texts } from '../foundation/messages/texts.ts';
import { isNonEmptyText, isText } from '../foundation/validate/bounded.ts';
import { isKeyOf, isUnknownRecord } from '../foundation/validate/records.ts';
import { type Checked, optional, passes, record, satisfying, variants } from './checks/checks.ts';
import { meetingSchedule } from './meetingSchedule.ts';
import { text } from './messages.ts';

const words = satisfying(isNonEmptyText);
// LATER(auto-review): the fields that the cards of phone calls show.
const callCopy = record({ params: satisfying(isUnknownRecord) });

const summaryCopy = variants('kind', {
  email_inbox_claim: record({ params: record({ address: words }) }),
  unrequested_meeting: record({
    params: record({
      meeting: words,
      site: optional(words),
      meetingId: optional(words),
      schedule: optional(meetingSchedule),
    }),
  }),
  phone_call: callCopy,
  phone_call_context: callCopy,
  phone_call_terms: callCopy,
});

/** What a Bot wants to do, as facts, so that it can be said in the user's language. */
export type SummaryCopy = Checked<typeof summaryCopy>;

/** Nothing for a kind that is unknown or malformed. */
export const readSummaryCopy = (value: unknown): SummaryCopy | undefined =>
  passes(summaryCopy, value) ? value : undefined;

/** `summary` is the Bot's own wording, which stands where the copy has no better one. */
export function approvalSummaryText(summary: string, copy: SummaryCopy | undefined, texts: Texts): string {
  switch (copy?.kind) {
    case 'email_inbox_claim':
      return texts.say(text.claimInbox, { address: copy.params.address });
    case 'unrequested_meeting':
      return texts.say(text.joinMeeting, { meeting: copy.params.meeting });
    default:
      return summary;
  }
}

const reasonCopy = record({
  params: record({ summary: satisfying(isText), summaryCopy: optional(satisfying(isUnknownRecord)) }),
});

const REASON_CODES = {
  approval: text.needsApproval,
  question: text.needsAnswer,
  permission: text.needsPermission,
};

/** Why a Bot waits for the user. A reason that is no known code is a sentence already. */
export function approvalReasonText(awaited: { reason: string; reasonCopy?: unknown }, texts: Texts): string {
  const { reason, reasonCopy: given } = awaited;
  if (!passes(reasonCopy, given))
    return isKeyOf(REASON_CODES, reason) ? texts.say(REASON_CODES[reason]) : reason;
  const copy = readSummaryCopy(given.params.summaryCopy);
  if (copy?.kind === 'email_inbox_claim')
    return texts.say(text.approvalNeededToClaim, { address: copy.params.address });
  return texts.say(text.approvalNeeded, { resolved: approvalSummaryText(given.params.summary, copy, texts) });
}
