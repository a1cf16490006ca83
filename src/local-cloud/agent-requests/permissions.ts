import { randomUUID } from 'node:crypto';
import type { Conversation } from '../conversations/conversations.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { Entry } from '../world/transcript.ts';
import { type CardOutcome, messageOf, settleCard } from './settleCard.ts';

/** The field of the message that says what the Bot wants to do. */
type Field = 'approval' | 'ask';

const asksFor =
  (field: Field, type: string, wanted: Record<string, string>): Script =>
  async (turn) => {
    const request = { requestId: randomUUID(), status: 'pending', ...wanted };
    const answer = await turn.ask({
      message: { type, [field]: request },
      reason: 'Run ls',
      skipped: { message: { type, [field]: { ...request, status: 'expired' } } },
    });
    if (answer === undefined) return;
    await turn.say(answer === 'denied' ? 'All right, I left it alone.' : 'I ran it: notes.txt, photos');
  };

export const approve = asksFor('approval', 'auto-review-approval', { surface: 'shell', command: 'ls' });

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

export function resolvePermission(
  field: Field,
  of: { agentId: string; sessionId: string; requestId: string; resolution: string },
  conversation: Conversation,
): CardOutcome {
  const requestOf = (entry: Entry) =>
    (messageOf(entry)[field] ?? {}) as { requestId?: string; status?: string };
  const { rows } = conversation.account.transcript(of.agentId, of.sessionId).record;
  const row = rows.find(({ entry }) => requestOf(entry).requestId === of.requestId);
  if (!row) return 'closed';
  const status = statuses[of.resolution] ?? 'denied';
  return settleCard(
    { ...of, entryId: row.entry.id },
    {
      isOpen: (entry) => requestOf(entry).status === 'pending',
      settled: (entry) => ({ message: { ...messageOf(entry), [field]: { ...requestOf(entry), status } } }),
      answer: status,
    },
    conversation,
  );
}
