import type { Texts } from '../foundation/messages/texts.ts';
import { isNonEmptyText, isText } from '../foundation/validate/bounded.ts';
import { isKeyOf, isUnknownRecord } from '../foundation/validate/records.ts';
import { type Checked, listOf, optional, passes, record, satisfying, variants } from './checks/checks.ts';
import { meetingSchedule } from './meetingSchedule.ts';
import { text } from './messages.ts';

const words = satisfying(isNonEmptyText);
const callee = record({ kind: optional(words), displayName: words, number: words });
export type Callee = Checked<typeof callee>;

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
  phone_call: record({ params: record({ callee }) }),
  /** What the Bot would tell the other side about the user. */
  phone_call_context: record({ params: record({ callee: optional(callee), context: words }) }),
  /** What the Bot would agree to in the user's name. */
  phone_call_terms: record({
    params: record({ callee: optional(callee), terms: listOf(words, 1, Infinity) }),
  }),
});

/** What a Bot wants to do, as facts, so that it can be said in the user's language. */
export type SummaryCopy = Checked<typeof summaryCopy>;

/** Undefined for a kind that is unknown or malformed. */
export const readSummaryCopy = (value: unknown): SummaryCopy | undefined =>
  passes(summaryCopy, value) ? value : undefined;

/** `summary` is the Bot's own wording, which is used where the copy has no better one. */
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

const TITLES = {
  email_inbox_claim: text.wantsInbox,
  unrequested_meeting: text.wantsMeeting,
  phone_call: text.wantsCall,
  phone_call_context: text.wantsToShareOnCall,
  phone_call_terms: text.wantsToAgreeOnCall,
};

const TITLES_BY_SURFACE = {
  shell: text.wantsCommand,
  browser: text.wantsBrowser,
  computer: text.wantsComputer,
  mcp: text.wantsConnector,
};

export const isKnownSurface = (surface = ''): boolean => isKeyOf(TITLES_BY_SURFACE, surface);

export function approvalTitle(
  { surface = '', copy, botName }: { surface?: string; copy?: SummaryCopy; botName: string },
  texts: Texts,
): string {
  const bySurface = isKeyOf(TITLES_BY_SURFACE, surface) ? TITLES_BY_SURFACE[surface] : text.wantsApproval;
  return texts.say(copy ? TITLES[copy.kind] : bySurface, { botName });
}

const TOOL_ACTIONS = {
  delete: text.toolDeletes,
  send: text.toolSends,
  change: text.toolChanges,
  use: text.toolUses,
};

export const toolActionApprovalSummary = (
  { action = 'use', ...names }: { botName: string; serverName: string; action?: string },
  texts: Texts,
): string => (isKeyOf(TOOL_ACTIONS, action) ? texts.say(TOOL_ACTIONS[action], names) : action);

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
