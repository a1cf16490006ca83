import { isNonEmptyText, isText } from '../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';
import { type Checked, listOf, oneOf, optional, passes, record, satisfying } from './checks/checks.ts';
import { objectSchema } from './forms/objectSchema.ts';
import type { SendMessageEntry } from './transcriptEntry.ts';

const anyText = satisfying(isText);
const words = satisfying(isNonEmptyText);

const approval = record({
  requestId: words,
  /** `pending`, and afterwards the answer or `expired`. */
  status: anyText,
  /** Where the action would happen, such as `shell` or `browser`. */
  surface: optional(anyText),
  summary: optional(anyText),
  summaryCopy: optional(satisfying(isUnknownRecord)),
  /** Why the rules didn't let it through. */
  reason: optional(anyText),
  /** The rules by which it has to ask. */
  askingRules: optional(listOf(record({ text: words, source: oneOf(['user', 'team']) }), 0, Infinity)),
  command: optional(anyText),
  cautionNote: optional(anyText),
  toolAction: optional(record({ serverName: words, action: optional(anyText) })),
  details: optional(listOf(record({ label: anyText, value: anyText }), 0, Infinity)),
  /** What "always allow" would save. */
  proposedRule: optional(record({ text: words, replaces: optional(words) })),
  mcpElicitation: optional(record({ requestedSchema: objectSchema })),
});

/** An action of a Bot that waits for the user, or did. */
export type Approval = Checked<typeof approval>;

/** Undefined when any part is malformed: what can't be shown whole can't be approved. */
export const approvalOf = ({ message }: SendMessageEntry): Approval | undefined =>
  passes(approval, message.approval) ? message.approval : undefined;
