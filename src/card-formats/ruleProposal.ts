import { MAX_RULE_LENGTH } from '../foundation/model/settings/autoReviewRules.ts';
import { isNonEmptyText } from '../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';
import {
  type Checked,
  distinctBy,
  listOf,
  oneOf,
  optional,
  passes,
  record,
  satisfying,
  where,
} from './checks/checks.ts';
import type { SendMessageEntry } from './transcriptEntry.ts';

/** Stands in the answer for a step whose rules the user leaves as they are. */
export const KEEP_RULES = 'tamb:keep-rules';

const words = satisfying(isNonEmptyText);
const changesRule = ({ kind, replaces }: { kind: string; replaces?: string }) =>
  kind === 'update' || kind === 'replace' ? replaces !== undefined : replaces === undefined;

const option = record({
  /** What the Bot is told when it is chosen: a line of the answer. */
  value: where(words, (value) => !/[\r\n]/.test(value) && value.trim() === value && value !== KEEP_RULES),
  change: where(
    record({
      kind: oneOf(['add', 'update', 'delete', 'replace']),
      text: where(words, (text) => text.trim() !== '' && text.trim().length <= MAX_RULE_LENGTH),
      effect: oneOf(['allow', 'ask_first']),
      replaces: optional(words),
    }),
    changesRule,
  ),
  description: optional(words),
});

const proposal = record({
  steps: listOf(
    record({ prompt: optional(words), options: distinctBy('value', listOf(option, 1, 9)) }),
    1,
    9,
  ),
});

/** Changes to the auto-review rules that a Bot proposes. The user takes one or none in each step. */
export type RuleProposal = Checked<typeof proposal>;
export type RuleProposalStep = RuleProposal['steps'][number];
export type ProposedRule = RuleProposalStep['options'][number];

/** `unreadable` when any part is malformed: what can't be shown whole can't be agreed to. */
export function ruleProposalOf({
  message: { widget },
}: SendMessageEntry): RuleProposal | 'unreadable' | undefined {
  if (!isUnknownRecord(widget) || widget.ruleProposal === undefined) return undefined;
  return passes(proposal, widget.ruleProposal) ? widget.ruleProposal : 'unreadable';
}

/** What the user chose in each step, by its line of the answer. Absent where the rules stay. */
export const rulePicksOf = ({ steps }: RuleProposal, answer: string): (ProposedRule | undefined)[] => {
  const lines = answer.split('\n');
  return steps.map(({ options }, index) => options.find(({ value }) => value === lines[index]));
};
