import { type Approval, approvalOf } from '../../../../../card-formats/approval.ts';
import { readSummaryCopy } from '../../../../../card-formats/approvalCopy.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../../../foundation/validate/records.ts';
import { isPendingRequest } from '../../../../client/entries/targetedAsk.ts';
import { characterLines, openCardHeight, requestBlocks, wholeTextHeight } from './blocks.ts';

const PROSE_LINE_PX = 20;
const CALLEE_PX = 36;
const FIELD_PX = 64;
const CHECKBOX_PX = 28;
const PAGER_PX = 32;
/** The button that refuses all of them. */
const DENY_ALL_PX = 32;
const STACK_GAP_PX = 4;
const SECRET_PX = { open: 152, placeLine: 24, provided: 112 };

const prose = (text = '') => (text === '' ? 0 : PROSE_LINE_PX * characterLines(text));
const smallPrint = (text = '') => (text === '' ? 0 : requestBlocks.textLinePx * characterLines(text, 84));

function copyHeights({ summaryCopy }: Approval): number[] {
  const copy = readSummaryCopy(summaryCopy);
  switch (copy?.kind) {
    case 'phone_call':
      return [CALLEE_PX];
    case 'phone_call_context':
      return [copy.params.callee ? CALLEE_PX : 0, wholeTextHeight(copy.params.context)];
    case 'phone_call_terms':
      return [copy.params.callee ? CALLEE_PX : 0, prose(copy.params.terms.join('\n'))];
    default:
      return copy ? [PROSE_LINE_PX] : [];
  }
}

function formHeight({ mcpElicitation }: Approval): number {
  return Object.values(mcpElicitation?.requestedSchema.properties ?? {}).reduce<number>(
    (px, property) =>
      px + (isUnknownRecord(property) && property.type === 'boolean' ? CHECKBOX_PX : FIELD_PX),
    0,
  );
}

function offeredRuleHeight({ proposedRule, command, mcpElicitation }: Approval): number {
  const rule = proposedRule?.text ?? command;
  if (!rule || mcpElicitation) return 0;
  return PROSE_LINE_PX + smallPrint(rule) + smallPrint(proposedRule?.replaces);
}

export function approvalHeight(entry: SendMessageEntry): number | null {
  const approval = approvalOf(entry);
  if (!approval) return null;
  if (approval.status !== 'pending') return requestBlocks.settledPx;
  return openCardHeight(
    0,
    prose(approval.summary),
    approval.toolAction ? PROSE_LINE_PX : 0,
    smallPrint(approval.reason),
    smallPrint(approval.cautionNote),
    ...copyHeights(approval),
    wholeTextHeight(approval.command ?? ''),
    ...(approval.details ?? []).map(({ value }) => prose(value)),
    formHeight(approval),
    offeredRuleHeight(approval),
  );
}

/** One request at a time while any waits, and afterwards a line for each. */
export function approvalStackHeight(members: readonly TranscriptEntry[]): number {
  const waiting = members.filter((member) => member.kind === 'send-message').filter(isPendingRequest);
  const [open] = waiting;
  if (open) return PAGER_PX + (approvalHeight(open) ?? 0) + (waiting.length > 1 ? DENY_ALL_PX : 0);
  return members.length * (requestBlocks.settledPx + STACK_GAP_PX) - STACK_GAP_PX;
}

export const meetingConsentHeight = (entry: SendMessageEntry): number =>
  isPendingRequest(entry) ? openCardHeight(0, 2 * PROSE_LINE_PX) : requestBlocks.compactPx;

export function secretRequestHeight({ secretProvided, message }: SendMessageEntry): number {
  if (secretProvided === true) return SECRET_PX.provided;
  const target = isUnknownRecord(message.secretRequest) && message.secretRequest.target;
  const isKeptOnBot = isUnknownRecord(target) && String(target.kind).startsWith('bot-');
  return SECRET_PX.open + (isKeptOnBot ? SECRET_PX.placeLine : 0);
}
