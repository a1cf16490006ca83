import type { Conversation } from '../conversations/conversations.ts';
import type { Entry } from '../world/transcript.ts';
import { type CardOutcome, messageOf, settleCard } from './settleCard.ts';
import { findAnswerableRequest } from './targetedAsks.ts';

/** The field of the message that says what the Bot wants to do. */
type Field = 'approval' | 'ask';

/** What the entry says afterwards. Every other answer is a refusal. */
const statuses: Record<string, string> = {
  approved: 'approved',
  'allow-once': 'approved',
  always: 'always',
  never: 'never',
  allowed: 'allowed',
  skipped: 'skipped',
  'always-this-bot': 'always-this-bot',
  'always-all-team-bots': 'always-all-team-bots',
  'allow-in-channel': 'allow-in-channel',
};

interface ApprovalEdits {
  approvedCommand?: string | undefined;
  mcpElicitationContent?: string | undefined;
}

interface Asked {
  requestId?: string;
  status?: string;
  command?: string;
  proposedRule?: { text: string; replaces?: string };
}

const noticeOf = ({ text, replaces }: NonNullable<Asked['proposedRule']>) => ({
  kind: replaces ? 'changed' : 'granted',
  rule: { source: 'user', text },
  ...(replaces && { replaces }),
});

export function resolvePermission(
  field: Field,
  of: { agentId: string; sessionId: string; requestId: string; resolution: string } & ApprovalEdits,
  conversation: Conversation,
): CardOutcome {
  const requestOf = (entry: Entry) => (messageOf(entry)[field] ?? {}) as Asked;
  const asked = findAnswerableRequest(
    conversation.account,
    of,
    (entry) => requestOf(entry).requestId === of.requestId,
  );
  if (!asked) return 'closed';
  const status = statuses[of.resolution] ?? 'denied';
  const { command, proposedRule } = requestOf(asked.entry);
  const editedCommand = of.approvedCommand === command ? undefined : of.approvedCommand;
  // The entry shows afterwards what really ran.
  const outcome = { status, ...(editedCommand && { command: editedCommand }) };
  const notices = status === 'always' && proposedRule && { autoReviewNotices: [noticeOf(proposedRule)] };
  return settleCard(
    asked,
    {
      isOpen: (entry) => requestOf(entry).status === 'pending',
      settled: (entry) => ({
        message: { ...messageOf(entry), ...notices, [field]: { ...requestOf(entry), ...outcome } },
      }),
      answer: editedCommand || of.mcpElicitationContent || status,
    },
    conversation,
  );
}
